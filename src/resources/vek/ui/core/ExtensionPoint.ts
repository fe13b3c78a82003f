import log from "vek.util.log";
import type Control from "./Control";
import CustomizingConfiguration from "./CustomizingConfiguration";
import type { Container } from "./xml/viewXml";

type Owner = Pick<Container, "sViewName" | "_sFragmentName" | "createId"> & { _oContainingView?: Container };

/** The controls for a named place in a view or fragment: what customizing puts there, or else the default. */
export default function ExtensionPoint(
  owner: Owner,
  name: string,
  createDefault?: () => Control | Control[] | undefined,
): Control[] {
  const view = owner._oContainingView ?? owner;
  const ownerName = owner._sFragmentName ?? view.sViewName ?? view._sFragmentName;
  const extension = ownerName && CustomizingConfiguration.getViewExtension(ownerName, name, owner);
  if (extension) {
    const { className, type, fragmentName, viewName } = extension;
    const id = extension.id && view.createId(extension.id);
    if (className === "vek.ui.core.mvc.View") return [vek.ui.view({ id, type, viewName })];
    if (className === "vek.ui.core.Fragment") {
      return [vek.ui.xmlfragment({ id, type, fragmentName, containingView: view as Container })].flat();
    }
    log.warning(`Customizing: the extension of '${name}' in '${ownerName}' has the unknown className '${className}'`);
  }
  return [createDefault?.() ?? []].flat();
}
