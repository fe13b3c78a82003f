import type Model from "vek/ui/model/Model";
import log from "vek.util.log";
import script from "vek.util.script";
import Component from "../Component";
import type Manifest from "../Manifest";
import type { ModelConfiguration } from "./manifestModels";

const LOG_COMPONENT = "vek.ui.core.Component";
const PARAMETER = "vek-ui-xx-preload-component-models-";

const pageParameter = (name: string) => new URLSearchParams(location.search).get(PARAMETER + name);

/** The models marked `preload`: they ask their services while their component is on its way. */
export default class EarlyModels {
  models: Record<string, Model> = {};
  /** The descriptors that declare them, as text. */
  private origin?: string;

  /** Whether nothing else may be fetched before them. */
  static comeFirst(): boolean {
    return pageParameter("first") === "true";
  }

  /** @param manifests The component's descriptor, then those of its ancestors. The models go on as long as these stay the same. */
  make(manifests: Manifest[]): void {
    const origin = JSON.stringify(manifests.map((manifest) => manifest.getRawJson()));
    if (origin === this.origin) return;
    this.destroy();
    this.models = Component._createManifestModels(configurationsOf(manifests), manifests[0].getComponentName());
    // A class that was missing may have come by the next time.
    this.origin = Object.keys(this.models).length > 0 ? origin : undefined;
  }

  destroy(): void {
    for (const model of Object.values(this.models)) model.destroy();
  }
}

function configurationsOf(manifests: Manifest[]): Record<string, ModelConfiguration> {
  const componentName = manifests[0].getComponentName();
  const warn = (message: string) => log.warning(message, componentName, LOG_COMPONENT);
  const merged = (key: string) => script.deepExtend({}, ...manifests.map((one) => one.getEntry(key)).reverse());
  const configurations = Component._createManifestModelConfigurations({
    models: merged("/vek.pelto/models"),
    dataSources: merged("/vek.app/dataSources"),
    manifests,
  });
  const forced = pageParameter(componentName)?.split(",") ?? [];
  const early = Object.entries(configurations).filter(([name, { type, preload }]) => {
    if (!preload && !forced.includes(name)) return false;
    if (!preload) warn(`FOR TESTING ONLY!!! Activating preload for model "${name}" (${type})`);
    const isAtHand = vek.util.isDeclared(type, true);
    if (!isAtHand) warn(`Can not preload model "${name}" as required class has not been loaded: "${type}"`);
    return isAtHand;
  });
  return Object.fromEntries(early);
}
