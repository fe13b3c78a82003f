import log from "vek.util.log";
import script from "vek.util.script";

/** The mode of a routing object: its own setting, or else what the page's address asks for. */
export default function isAsyncRouting(setting: boolean | undefined, component: string): boolean {
  if (setting !== undefined) return setting;
  if (script.getUriParameters().get("vek-ui-xx-asyncRouting") !== "true") return false;
  log.warning(
    "Activation of async view loading in routing via url parameter is only temporarily supported and may be removed soon",
    undefined,
    component,
  );
  return true;
}
