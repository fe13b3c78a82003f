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
 * for what the component doesn't have, or have gone.
 */
export default class AppUpdate {
  private readonly folder: string;
  private readonly version?: string;
  private hasEnded = false;

  constructor(
    private readonly name: string,
    component: UIComponent,
  ) {
    this.folder = vek.util.getResourceName(name, "/");
    this.version = component.getManifestEntry(VERSION);
    if (!comparedAt.has(name)) comparedAt.set(name, performance.now());
    resources.onView = (view) => this.follow(view);
  }

  private follow(view: string): void {
    const isFresh = performance.now() < (comparedAt.get(this.name) ?? 0) + REST;
    if (view.startsWith(this.folder) && !isFresh) void this.offer();
  }

  /** Leaves it to the user when the page goes for the next version. @returns Whether there is one. */
  async offer(): Promise<boolean> {
    if (!this.version) return false;
    comparedAt.set(this.name, performance.now());
    const present = await readVersion(`${this.folder}manifest.json`);
    if (this.hasEnded || !present || present === this.version) return false;
    offerReload("UPDATED");
    return true;
  }

  destroy(): void {
    this.hasEnded = true;
    resources.onView = undefined;
  }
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
