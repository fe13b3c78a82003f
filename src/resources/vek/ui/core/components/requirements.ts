import modules from "vek/ui/loader/modules";
import scriptTags from "vek/ui/loader/scriptTags";
import type ComponentMetadata from "../ComponentMetadata";
import fetchAhead from "../libraries/fetchAhead";
import Manifest from "../Manifest";
import viewNeeds from "../xml/viewNeeds";
import earlyManifests from "./earlyManifests";
import preloading from "./preloading";

const MODULE = "/Component";

/**
 * Fetches side by side what a component would else fetch when it needs it, which holds up the page and fails where a
 * policy forbids `eval`.
 */
const requirements = {
  /** The module of a class may use at once what its manifest names, and those of the components that it builds on. */
  async ofModule(component: string, seen = new Set<string>()): Promise<void> {
    const module = vek.util.getResourceName(component, MODULE);
    if (seen.has(component) || modules.get(module)?.state === "loaded") return;
    seen.add(component);
    const isAtHand = vek.util.isResourceLoaded(`${module}.js`);
    fetchAhead.module(module);
    const descriptor = await earlyManifests.fetch(component, isAtHand);
    if (descriptor) {
      await preloading.dependencies(new Manifest(descriptor, { componentName: component, process: false }), true);
    }
    if (!isAtHand) await scriptTags.load(module);
    const bases = (modules.get(module)?.needed ?? []).filter((name) => name.endsWith(MODULE));
    await Promise.all(
      bases.map((name) => requirements.ofModule(name.slice(0, -MODULE.length).replaceAll("/", "."), seen)),
    );
  },

  /** What the first instance needs, in the order in which its start asks for it. */
  async ofClass(metadata: ComponentMetadata): Promise<void> {
    if (metadata._bInitialized) return;
    const parent = metadata._getComponentParent();
    if (parent) await requirements.ofClass(parent);
    const manifest = metadata.getManifestObject();
    await manifest.loadTexts();
    await preloading.dependencies(manifest, true);
    for (const component of manifest._getEagerDependencies("components")) {
      await requirements.ofModule(component);
      await vek.ui.requireAsync(vek.util.getResourceName(component, MODULE));
    }
    for (const name of manifest._getScripts()) await vek.ui.requireAsync(name);
    const rootView = manifest.getEntry("/vek.pelto/rootView");
    const { viewName, type = "XML", async } = typeof rootView === "string" ? { viewName: rootView } : (rootView ?? {});
    if (viewName && type === "XML" && !async) await viewNeeds.ofFile(viewName);
  },
};

export default requirements;
