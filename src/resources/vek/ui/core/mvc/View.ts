// biome-ignore-all lint/suspicious/noExplicitAny: view data and settings are whatever apps make them.
import BindingParser from "vek/ui/base/BindingParser";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Event, { type VekEvent } from "vek/ui/base/Event";
import type ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import objects from "vek.util.objects";
import Control from "../Control";
import CustomizingConfiguration from "../CustomizingConfiguration";
import type Element from "../Element";
import ElementRegistry from "../ElementRegistry";
import ownership from "../ownership";
import Controller from "./Controller";
import createFailureNote from "./createFailureNote";
import createView, { type ViewSettings } from "./createView";
import viewPreprocessors, { type Registration, type ViewInfo } from "./viewPreprocessors";

export type { ViewSettings };

interface AsyncState {
  promise: Promise<View>;
  /** Ends the creation; with an error, as a failure. */
  complete(error?: unknown): void;
  suppressPreserve?: boolean;
}

export interface SupportHook {
  (record: { context?: unknown; env: object }): string;
  addSupportInfo?(id: string, text: string): void;
}

interface View extends Declared<typeof viewClass> {
  sViewName: string | undefined;
  oViewData: any;
  oController: Controller | undefined;
  oAsyncState: AsyncState | undefined;
  _mSettings: ViewSettings;
  /** Applies the customizing of single controls, where there is any. */
  _fnSettingsPreprocessor: ((settings: Record<string, any>) => void) | undefined;

  /** A subclass gets its definition here; an asynchronous view waits for the result. */
  initViewSettings?(settings: ViewSettings): unknown;
  /** A subclass builds its content here. */
  onControllerConnected?(controller?: Controller): void;
}

const CONTROLLER_HOOKS = {
  beforeRendering: "onBeforeRendering",
  afterRendering: "onAfterRendering",
  beforeExit: "onExit",
} as const;

const viewClass = defineClass("vek.ui.core.mvc.View").extends(
  Control,
  {
    library: "vek.ui.core",
    properties: {
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
      height: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      viewName: { type: "string", defaultValue: null },
      displayBlock: { type: "boolean", group: "Appearance", defaultValue: false },
    },
    aggregations: { content: { type: "vek.ui.core.Control", singularName: "content" } },
    events: { afterInit: {}, beforeExit: {}, beforeRendering: {}, afterRendering: {} },
    specialSettings: {
      async: "boolean",
      controller: "any",
      controllerName: "string",
      preprocessors: "any",
      type: "string",
      viewContent: "any",
      viewData: "any",
    },
  },
  {
    _initCompositeSupport(settings?: ViewSettings): void {
      this._mSettings = settings ?? {};
      this.sViewName = settings?.viewName;
      this.oViewData = settings?.viewData;
      this._fnSettingsPreprocessor = customizerFor(this);
      for (const event in CONTROLLER_HOOKS) this.attachEvent(event, callController);
      if (settings?.async && (this.constructor as { asyncSupport?: boolean }).asyncSupport) buildLater(this, settings);
      else buildNow(this, settings);
    },

    /** Fulfilled once the content exists and the controller's `onInit` has run. */
    loaded<This>(this: This): Promise<This> {
      return ((this as View).oAsyncState?.promise as Promise<This>) ?? Promise.resolve(this);
    },

    getController<Kind = Controller>(): Kind | undefined {
      return this.oController as Kind | undefined;
    },

    getControllerName(): string | null | undefined {
      return undefined;
    },

    getViewData(): any {
      return this.oViewData;
    },

    /** With the name of its file, by which a developer finds it. */
    toString(): string {
      const plain = Control.prototype.toString.call(this);
      const kind = /(\w+)View$/.exec(this.getMetadata().getName())?.[1];
      if (!this.sViewName || !kind) return plain;
      return `${plain} (${vek.util.getResourceName(this.sViewName, `.view.${kind.toLowerCase()}`)})`;
    },

    /** An id that belongs to the view already stays as it is. */
    createId(localId: string): string {
      return this.isPrefixedId(localId) ? localId : `${this.getId()}--${localId}`;
    },

    isPrefixedId(id?: string): boolean {
      return Boolean(id?.startsWith(`${this.getId()}--`));
    },

    getLocalId(id?: string): string | null {
      return id && this.isPrefixedId(id) ? id.slice(this.getId().length + 2) : null;
    },

    byId<Found = Element>(localId: string): Found | undefined {
      return ElementRegistry.byId(this.createId(localId)) as Found | undefined;
    },

    hasPreprocessor(type: string): boolean {
      return preprocessorsOf(this, type).length > 0;
    },

    /** @returns The processed source; without `sync`, a promise of it. */
    runPreprocessor(type: string, source: unknown, sync?: boolean): any {
      const run = sync ? viewPreprocessors.runSync : viewPreprocessors.run;
      return run(preprocessorsOf(this, type), source, this.getPreprocessorInfo(sync));
    },

    getPreprocessorInfo(sync?: boolean): ViewInfo {
      return {
        caller: `${Control.prototype.toString.call(this)} (${this.sViewName})`,
        name: this.sViewName,
        id: this.getId(),
        componentId: this._sOwnerId,
        sync: Boolean(sync),
        _supportInfo: View._supportInfo,
      };
    },

    onBeforeRendering(): void {
      this.fireBeforeRendering();
    },

    onAfterRendering(): void {
      this.fireAfterRendering();
    },

    /** The copy builds its own content, and has its own controller unless one was handed in. */
    clone<This extends ManagedObject>(this: This, ...[suffix, localIds]: Parameters<ManagedObject["clone"]>): This {
      return Control.prototype.clone.call(this, suffix, localIds, { cloneBindings: true }) as This;
    },

    _addCloneSettings(settings: Record<string, any>, suffix: string): void {
      const { viewContent, viewData, preprocessors, controllerName, controller } = this._mSettings;
      const copy = (child: any) => (typeof child === "string" ? BindingParser.escape(child) : child?.clone(suffix));
      Object.assign(settings, { viewContent, viewData, preprocessors, controllerName });
      if (controller) settings.controller = Object.create(controller);
      if (!this.isBound("tooltip")) settings.tooltip = copy(this.getTooltip());
      settings.layoutData = copy(this.getLayoutData());
      settings.customData = this.getCustomData().map(copy);
    },

    exit(): void {
      this.fireBeforeExit();
      this.oController = undefined;
    },
  },
);

/** A part of a screen with ids of its own and, usually, a controller. Its subclasses read the definition. */
const View = Object.assign(viewClass, {
  _mPreprocessors: viewPreprocessors.registry,
  /** Installed by a support tool. */
  _supportInfo: undefined as SupportHook | undefined,

  registerPreprocessor: viewPreprocessors.register,

  /** A name with a leading "." is the controller's; any other is the controller's if it has it, or else global. */
  _resolveEventHandler(name: string, controller?: object | null): ((...args: any[]) => unknown) | undefined {
    const own = controller ? objects.getObject(name.replace(/^\./, ""), undefined, controller) : undefined;
    const found = own ?? (name.startsWith(".") ? undefined : objects.getObject(name));
    return typeof found === "function" ? found : undefined;
  },

  /** For definitions that come by name or as content. */
  _checkSource(settings?: ViewSettings): void {
    if (!settings) throw new Error("mSettings must be given");
    if (settings.viewName && settings.viewContent) {
      throw new Error("View name and view content are given. There is no point in doing this, so please decide.");
    }
    if (!settings.viewName && !settings.viewContent && !settings.xmlNode) {
      throw new Error("Neither view name nor view content is given. One of them is required.");
    }
  },
});

function buildNow(view: View, settings?: ViewSettings): void {
  try {
    view.initViewSettings?.(settings as ViewSettings);
    connect(view);
    view.runPreprocessor("controls", view, true);
    start(view);
  } catch (error) {
    // Nobody gets the view, so nobody could free the ids of its content.
    view.destroyAggregation("content", true);
    throw error;
  }
}

function buildLater(view: View, settings: ViewSettings): void {
  const asOwner = <Result>(work: () => Result) => {
    if (view.bIsDestroyed) throw new Error(`${view} was destroyed while it was loading`);
    return ownership.run(view._sOwnerId, work);
  };
  const state = {} as AsyncState;
  state.promise = new Promise((resolve, reject) => {
    state.complete = (error) => (error ? reject(error) : resolve(view));
  });
  state.promise.catch((error) => {
    if (view.bIsDestroyed) return;
    log.error(`${view} could not be loaded`, error);
    view.destroyContent().addContent(createFailureNote(error));
  });
  view.oAsyncState = state;

  // The definition's settings come too late for the constructor.
  const completed = { ...settings };
  const build = async (definition: unknown) => {
    await definition;
    const name = controllerNameOf(view);
    if (name) await Controller._load(name, view._sOwnerId);
    const added = Object.entries(completed).filter(([key, value]) => value !== settings[key]);
    asOwner(() => connect(view.applySettings(Object.fromEntries(added))));
    await view.runPreprocessor("controls", view);
    asOwner(() => start(view));
    view.invalidate();
  };
  build(view.initViewSettings?.(completed)).then(() => state.complete(), state.complete);
}

function controllerNameOf(view: View): string | null | undefined {
  const { controller, controllerName, containingView } = view._mSettings;
  return controller || containingView ? undefined : controllerName || view.getControllerName();
}

function connect(view: View): void {
  const name = controllerNameOf(view);
  const { controller, containingView } = view._mSettings;
  if (!containingView) view.oController = name ? Controller._create(name, view._sOwnerId) : controller;
  view.oController?.connectToView?.(view);
  view.onControllerConnected?.(view.oController);
}

/** A view whose controller has not begun its work can't do its own: the failure is its creator's. */
function start(view: View): void {
  view.oController?.onInit?.(new Event("afterInit", view));
  view.fireAfterInit();
}

/** One function for all views, so that a clone, which takes over the listeners, calls its own controller. */
function callController(this: View, event: VekEvent): void {
  this.oController?.[CONTROLLER_HOOKS[event.getId() as keyof typeof CONTROLLER_HOOKS]]?.(event);
}

function customizerFor(view: View): View["_fnSettingsPreprocessor"] {
  const name = view.sViewName;
  if (!name || !CustomizingConfiguration.hasCustomProperties(name, view)) return undefined;
  return (settings) => {
    const id = view.getLocalId(settings.id) ?? settings.id;
    if (id) Object.assign(settings, CustomizingConfiguration.getCustomProperties(name, id, view));
  };
}

function preprocessorsOf(view: View, type: string): Registration[] {
  const viewType = (view.constructor as { _sType?: string })._sType ?? "";
  return viewPreprocessors.select(viewType, type, view._mSettings.preprocessors);
}

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.View": View;
  }
  interface VekUi {
    view: typeof createView;
  }
}

vek.ui.view = createView;

export default View;
