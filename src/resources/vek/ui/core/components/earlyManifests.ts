import script from "vek.util.script";
import Configuration from "../Configuration";
import type { Descriptor } from "../Manifest";

const arrived = new Map<string, Descriptor>();

/** Descriptors that have come ahead of the component classes that read them, by component. */
const earlyManifests = {
  /** Nothing where the component's folder has none; a bundle that brings the class brings its descriptor too. */
  async fetch(component: string, isBundled: boolean): Promise<Descriptor | undefined> {
    const name = vek.util.getResourceName(component, "/manifest.json");
    if (!arrived.has(component) && (!isBundled || vek.util.isResourceLoaded(name))) {
      const headers = { "Accept-Language": Configuration.current.getLanguageTag() };
      const options = { headers, async: true, failOnError: false } as const;
      const descriptor = await vek.util.loadResource<Descriptor>(name, options);
      if (descriptor) earlyManifests.keep(component, descriptor);
    }
    return arrived.get(component);
  },

  keep(component: string, descriptor: Descriptor): void {
    arrived.set(component, script.deepCopy(descriptor));
  },

  /** A class makes its own entries in it, so each is handed out once. */
  take(component: string): Descriptor | undefined {
    const descriptor = arrived.get(component);
    arrived.delete(component);
    return descriptor;
  },
};

export default earlyManifests;
