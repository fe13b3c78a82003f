import log from "vek.util.log";
import objects from "vek.util.objects";
import Configuration from "../Configuration";

const COMPONENT = "vek.ui.core.Core.init()";

type Constructor = new (settings?: object) => { placeAt(place: Element): unknown };

/** Starts what the configuration names as the page's app. Components stand above the Core, so they load by name. */
const application = {
  /** "onInit" is a function, the global name of one, or code. */
  runOnInit(): void {
    const { onInit } = Configuration.current;
    const named = typeof onInit === "string" ? onInit && objects.getObject(onInit) : onInit;
    if (typeof named === "function") named();
    // biome-ignore lint/security/noGlobalEval: the page's own code, from its bootstrap tag; never from the URL.
    else if (onInit) globalThis.eval(onInit as string);
  },

  /** Fetches the root component, and all that it needs, without holding up the page. What fails then is told by `start`. */
  async prepare(): Promise<void> {
    const name = Configuration.current.getRootComponent();
    if (!name) return;
    vek.ui.requireSync("vek/ui/core/Component");
    const component = objects.getObject<{ load(configuration: object): Promise<unknown> }>("vek.ui.component");
    await component?.load({ name, async: true }).catch((error) => log.warning(`${name} was not loaded: ${error}`));
  },

  /** @returns The root component, if one is configured. */
  start(): object | undefined {
    const name = Configuration.current.getRootComponent();
    if (name) return startComponent(name);
    const className = Configuration.current.getApplication();
    if (className) startClass(className);
    return undefined;
  },
};

function startComponent(name: string): object {
  log.info(`Loading Root Component: ${name}`, null, COMPONENT);
  vek.ui.requireSync("vek/ui/core/Component");
  const component: object = objects.getObject("vek.ui.component")({ name });

  const place = document.getElementById(Configuration.current["xx-rootComponentNode"]);
  const UIComponent = vek.ui.require<Constructor>("vek/ui/core/UIComponent");
  if (place && UIComponent && component instanceof UIComponent) {
    log.info(`Creating ComponentContainer for Root Component: ${name}`, null, COMPONENT);
    const Container = vek.ui.requireSync<Constructor>("vek/ui/core/ComponentContainer");
    new Container({ component, propagateModel: true, height: "100%" }).placeAt(place);
  }
  return component;
}

function startClass(name: string): void {
  log.warning(
    "The configuration 'application' is deprecated. Please use the configuration 'component' instead! Please migrate from vek.ui.app.Application to vek.ui.core.Component.",
  );
  log.info(`Loading Application: ${name}`, null, COMPONENT);
  vek.util.require(name);
  Reflect.construct(objects.getObject(name), []);
}

export default application;
