import LocaleData from "vek/ui/core/LocaleData";
import fetchAhead from "vek/ui/core/libraries/fetchAhead";
import libraries from "vek/ui/core/libraries/libraries";
import Manifest from "vek/ui/core/Manifest";
import type Lifetime from "vek/ui/util/Lifetime";
import catalog from "./catalog";

/** A company may have hundreds of apps. */
const MOST = 12;

/** As they were when the launchpad was looked at, by component. */
const manifests = new Map<string, Manifest>();

/** What the first apps of the launchpad need, and can have before their tiles are pressed. */
const firstApps = {
  /**
   * While the user looks at the launchpad's own page. One library comes after the other, so that whatever he presses hardly
   * waits for them; and none of them runs, since it may have a part in all apps.
   */
  async fetchLibraries(visit: Lifetime): Promise<void> {
    const { connection } = navigator as { connection?: { saveData?: boolean } };
    if (connection?.saveData) return;
    LocaleData.fetchAhead();
    const folders = new Map([...catalog.values()].map(({ component, url }) => [component, url]));
    for (const [component, url] of [...folders].slice(0, MOST)) {
      if (visit.hasEnded) return;
      const manifest = manifests.get(component) ?? (await readManifest(component, url));
      for (const library of manifest._getEagerDependencies("libs").flatMap((name) => fetchAhead.listMissing(name))) {
        if (visit.hasEnded) return;
        await libraries.loadLibraries([library], { preloadOnly: true });
      }
    }
  },

  /** The bundle of the component that the app extends comes beside the app's manifest. */
  fetchBase(component: string): void {
    const base = baseOf(component);
    if (base) fetchAhead.module(vek.util.getResourceName(`${base}.Component-preload`, ""));
  },

  /** The app's, then those of the components that it extends; nothing where one of them is unknown. */
  manifestsOf(component: string): Manifest[] | undefined {
    const manifest = manifests.get(component);
    const base = baseOf(component);
    const others = base ? firstApps.manifestsOf(base) : [];
    return manifest && others && [manifest, ...others];
  },
};

const baseOf = (component: string): string | undefined =>
  manifests.get(component)?.getEntry("/vek.pelto/extends/component");

async function readManifest(componentName: string, url?: string): Promise<Manifest> {
  if (url) vek.util.registerModulePath(componentName, url);
  const manifestUrl = vek.util.getModulePath(componentName, "/manifest.json");
  const manifest = await Manifest.load({ manifestUrl, componentName, async: true, failOnError: false });
  manifests.set(componentName, manifest);
  return manifest;
}

export default firstApps;
