import events from "vek.util.events";
import log from "vek.util.log";
import type Control from "./Control";
import coreEvents from "./coreEvents";
import type Element from "./Element";
import ElementMetadata from "./ElementMetadata";
import ElementRegistry from "./ElementRegistry";
import FocusHandler from "./FocusHandler";
import libraries from "./libraries/libraries";
import RenderLoop from "./RenderLoop";
import RenderManager from "./RenderManager";
import runAll from "./rendering/runAll";

/** What the Core offers for finding and drawing elements. */
const coreElements = {
  mElements: ElementRegistry.mElements,
  registerElement: ElementRegistry.register,
  deregisterElement: ElementRegistry.deregister,
  byId: <Kind extends Element = Element>(id?: string | null) => ElementRegistry.byId(id) as Kind | undefined,
  oFocusHandler: FocusHandler,
  getCurrentFocusedControlId: FocusHandler.getCurrentFocusedControlId,

  mUIAreas: RenderLoop.mUIAreas,
  createUIArea: RenderLoop.createUIArea,
  getUIArea: RenderLoop.getUIArea,
  getStaticAreaRef: RenderLoop.getStaticAreaRef,
  addPrerenderingTask: RenderLoop.addPrerenderingTask,
  runPrerenderingTasks: RenderLoop.runPrerenderingTasks,
  renderPendingUIUpdates: RenderLoop.renderPendingUIUpdates,
  /** Draws all that has changed, at once. */
  applyChanges: (): void => RenderLoop.renderPendingUIUpdates("forced by applyChanges"),

  createRenderManager: (): RenderManager => new RenderManager(),
  getRenderManager: (): RenderManager => new RenderManager(),

  /** Lists the class among those of its library. */
  registerElementClass(metadata: ElementMetadata): void {
    const library = libraries.mLibraries[metadata.getLibraryName()];
    const names = metadata.getStereotype() === "control" ? library?.controls : library?.elements;
    if (names && !names.includes(metadata.getName())) names.push(metadata.getName());
  },

  /** For a component that ends: its bindings' templates that were left without an owner go with it. */
  _destroyDanglingTemplates(componentId: string): void {
    for (const element of Object.values(ElementRegistry.mElements)) {
      if (!element._vekui_candidateForDestroy || element._sOwnerId !== componentId || element.getParent()) continue;
      log.debug(`destroying dangling template ${element} when destroying the owner component`);
      element.destroy();
    }
  },
};

ElementMetadata.prototype.register = coreElements.registerElementClass;

// Elements hear of these through handlers such as `onThemeChanged`.
for (const type of ["ThemeChanged", "LocalizationChanged"]) {
  coreEvents.attachEvent(type, (event) => {
    runAll(Object.values(ElementRegistry.mElements), (element) => {
      if (element.bIsDestroyed) return;
      element._handleEvent(events.createEvent(type, { ...event.getParameters(), srcControl: element as Control }));
    });
  });
}

export default coreElements;
