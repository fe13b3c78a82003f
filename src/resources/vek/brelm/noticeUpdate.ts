import type UIComponent from "vek/ui/core/UIComponent";
import resources from "vek/ui/loader/resources";
import offerReload from "./offerReload";

const VERSION = "/vek.app/applicationVersion/version";
/** In milliseconds. What is fetched soon after an app's component has come with it. */
const REST = 60_000;

/** When the version of each app's component was last compared with the server's. */
const comparedAt = new Map<string, number>();

/**
 * The page keeps an app's component, but fetches its pages and dialogs as they are opened. Those of the next version may ask
 * for what the component doesn't have.
 * @returns Ends the watch.
 */
export default function noticeUpdate(name: string, component: UIComponent): () => void {
  const folder = vek.util.getResourceName(name, "/");
  const version = component.getManifestEntry(VERSION);
  if (!comparedAt.has(name)) comparedAt.set(name, performance.now());
  const compare = async (view: string) => {
    const now = performance.now();
    if (!version || !view.startsWith(folder) || now < (comparedAt.get(name) ?? 0) + REST) return;
    comparedAt.set(name, now);
    const present = await readVersion(`${folder}manifest.json`);
    if (present && present !== version && resources.onView === compare) offerReload("UPDATED");
  };
  resources.onView = compare;
  return () => {
    resources.onView = undefined;
  };
}

async function readVersion(manifest: string): Promise<string | undefined> {
  try {
    const response = await fetch(vek.util.getResourcePath(manifest), { cache: "no-cache" });
    return (await response.json())["vek.app"]?.applicationVersion?.version;
  } catch {
    // Without an answer there is nothing to compare.
    return undefined;
  }
}
