import ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import type Component from "../Component";
import componentRegistry from "../componentRegistry";
import ownership from "../ownership";
import loadComponent, { type ComponentClass, type ComponentConfiguration } from "./loadComponent";

/** With an id, the running component. With a configuration, loads a component's class and creates an instance. */
function createComponent<Kind = Component>(id: string): Kind | undefined;
function createComponent<Kind = Component>(configuration: ComponentConfiguration & { async: true }): Promise<Kind>;
function createComponent<Kind = Component>(configuration: ComponentConfiguration): Kind;
function createComponent(given: string | ComponentConfiguration): unknown {
  if (!given) throw new Error("vek.ui.component cannot be called without parameter!");
  if (typeof given === "string") return componentRegistry.getComponent(given);
  const options = { failOnError: true, createModels: true, waitFor: given.asyncHints?.waitFor };
  if (!given.async) return instantiate(loadComponent.now(given, options) as ComponentClass, given);
  const ownerId = ManagedObject._sOwnerId;
  return loadComponent
    .later(given, options)
    .then((Class) => ownership.run(ownerId, () => instantiate(Class as ComponentClass, given)));
}

function instantiate(Class: ComponentClass, configuration: ComponentConfiguration): Component {
  const { id, componentData, settings, handleValidation } = configuration;
  const component = new Class({
    ...settings,
    ...(id && { id }),
    ...(componentData !== undefined && { componentData }),
  });
  log.info(`Component instance Id = ${component.getId()}`);
  if (component.getMetadata().handleValidation() ?? handleValidation) {
    vek.ui.getCore().getMessageManager().registerObject(component, true);
  }
  return component;
}

/** Loads a component's class with all that it needs. A promise yields true where only preloading was asked. */
function load(
  configuration: ComponentConfiguration & { async: true },
  failOnError?: boolean,
): Promise<ComponentClass | true | undefined>;
function load(configuration: ComponentConfiguration, failOnError?: boolean): ComponentClass | undefined;
function load(configuration: ComponentConfiguration, failOnError?: boolean): unknown {
  const options = { failOnError, preloadOnly: configuration.asyncHints?.preloadOnly };
  return configuration.async ? loadComponent.later(configuration, options) : loadComponent.now(configuration, options);
}

export default Object.assign(createComponent, { load });
