// biome-ignore-all lint/suspicious/noExplicitAny: each kind of entry is read by the part that knows its form.
import log from "vek.util.log";
import objects from "vek.util.objects";
import Configuration from "./Configuration";
import componentRegistry from "./componentRegistry";
import ownership from "./ownership";

/** By section, then by the name of a view or controller. */
export type Customizing = Record<string, Record<string, any> | undefined>;

/** A component's id, or an object that a component owns. Without one, all customizing counts. */
type Scope = string | object | null;

interface Customizer {
  getId(): string;
  getMetadata(): { getComponentName(): string };
  getManifestEntry(key: string): any;
}

const NAME = "CustomizingConfiguration";

/** By component name, or by that, "::" and the id of an instance. */
const registry = new Map<string, Customizing | undefined>();

/** What running components change about the views and controllers of the components that they extend. */
const CustomizingConfiguration = {
  activateForComponent(name: string): void {
    log.info(`${NAME}: activateForComponent('${name}')`);
    const className = `${name}.Component`;
    if (!objects.getObject(className)) vek.util.require(className);
    register(name, objects.getObject(className)?.getMetadata().getCustomizing());
  },

  deactivateForComponent(name: string): void {
    if (registry.delete(name)) log.info(`${NAME}: deactivateForComponent('${name}')`);
  },

  activateForComponentInstance(component: Customizer): void {
    log.info(`${NAME}: activateForComponentInstance('${component.getId()}')`);
    register(keyOf(component), component.getManifestEntry("/vek.pelto/extends/extensions"));
  },

  deactivateForComponentInstance(component: Customizer): void {
    CustomizingConfiguration.deactivateForComponent(keyOf(component));
  },

  getViewReplacement: (view: string, scope?: Scope): any => entries("vek.ui.viewReplacements", view, scope)[0],

  getViewExtension: (view: string, point: string, scope?: Scope): any =>
    entries("vek.ui.viewExtensions", view, scope).find((points) => points[point])?.[point],

  getControllerExtension: (controller: string, scope?: Scope): any =>
    entries("vek.ui.controllerExtensions", controller, scope)[0],

  getControllerReplacement: (controller: string, scope?: Scope): any =>
    entries("vek.ui.controllerReplacements", controller, scope)[0],

  /** Only `visible` can be customized; the last configuration has the say. */
  getCustomProperties(view: string, controlId: string, scope?: Scope): { visible: boolean } | undefined {
    let result: { visible: boolean } | undefined;
    for (const controls of entries("vek.ui.viewModifications", view, scope)) {
      for (const [property, value] of Object.entries<any>(controls[controlId] ?? {})) {
        const subject = `Customizing: custom value for property '${property}' of control '${controlId}' in View '${view}'`;
        if (property === "visible") {
          log.info(`${subject} applied: ${value}`);
          result = { visible: value };
        } else {
          log.warning(`${subject} ignored: only the 'visible' property can be customized.`);
        }
      }
    }
    return result;
  },

  hasCustomProperties: (view: string, scope?: Scope): boolean =>
    Object.keys(entries("vek.ui.viewModifications", view, scope).at(-1) ?? {}).length > 0,

  log(): void {
    console.info(Object.fromEntries(registry));
  },
};

const keyOf = (component: Customizer) => `${component.getMetadata().getComponentName()}::${component.getId()}`;

function register(key: string, customizing: Customizing | undefined): void {
  registry.set(key, customizing);
  log.debug(`${NAME}: customizing configuration for component '${key}' loaded: ${JSON.stringify(customizing)}`);
}

/** What a section says about a view or controller; an instance's customizing comes before its class's. */
function entries(section: string, name: string, scope?: Scope): any[] {
  return reachable(scope).flatMap((customizing) => customizing?.[section]?.[name] || []);
}

function reachable(scope?: Scope): (Customizing | undefined)[] {
  const id = typeof scope === "string" ? scope : ownership.idFor((scope as { oView?: object })?.oView ?? scope);
  if (!id) return [...registry.values()];
  const component = componentRegistry.getComponent<Customizer>(id);
  return component ? [registry.get(keyOf(component)), registry.get(component.getMetadata().getComponentName())] : [];
}

if (Configuration.current.getDisableCustomizing()) {
  log.info(`${NAME}: disabling Customizing now`);
  for (const operation in CustomizingConfiguration) Reflect.set(CustomizingConfiguration, operation, () => undefined);
}

export default CustomizingConfiguration;
