// biome-ignore-all lint/suspicious/noExplicitAny: component data and descriptor entries are whatever apps make them.
import defineClass, { type Declared, type ManagedArguments } from "vek/ui/base/defineClass";
import leftEntries from "vek/ui/base/leftEntries";
import ManagedObject from "vek/ui/base/ManagedObject";
import shownRecords from "vek/ui/base/shownRecords";
import typedText from "vek/ui/base/typedText";
import type Model from "vek/ui/model/Model";
import sentChanges from "vek/ui/model/sentChanges";
import isolate from "vek/ui/util/isolate";
import log from "vek.util.log";
import measure from "vek.util.measure";
import ComponentMetadata from "./ComponentMetadata";
import CustomizingConfiguration from "./CustomizingConfiguration";
import componentRegistry from "./componentRegistry";
import contents from "./components/contents";
import createComponent from "./components/createComponent";
import type { ComponentConfiguration } from "./components/loadComponent";
import manifestModels from "./components/manifestModels";
import EventBus from "./EventBus";
import type Manifest from "./Manifest";
import type { Descriptor } from "./Manifest";
import ownership from "./ownership";
import type Service from "./service/Service";
import ServiceFactoryRegistry from "./service/ServiceFactoryRegistry";

type WindowHandler = (event: any) => unknown;

interface Component extends Declared<typeof componentClass> {
  getMetadata(): ComponentMetadata;
  oComponentData: any;
  /** Only for a component that was made from a descriptor of its own. */
  _oManifest: Manifest | undefined;
  _oMetadataProxy: ComponentMetadata | undefined;
  _mManifestModels: Record<string, Model>;
  _mServices: Record<string, { instance: Service; interface: unknown }>;
  _oEventBus: EventBus | undefined;
  _bIsCounted: boolean;
  _fnWindowErrorHandler?: WindowHandler;
  _fnWindowBeforeUnloadHandler?: WindowHandler;
  _fnWindowUnloadHandler?: WindowHandler;

  onWindowError?(message: string, file: string, line: number): void;
  /** A text as the result makes the browser ask whether to leave. */
  onWindowBeforeUnload?(event: Event): unknown;
  onWindowUnload?(event: Event): void;
}

const WINDOW_HANDLERS = {
  error: "_fnWindowErrorHandler",
  beforeunload: "_fnWindowBeforeUnloadHandler",
  unload: "_fnWindowUnloadHandler",
} as const;

const componentClass = defineClass("vek.ui.core.Component").extends(
  ManagedObject,
  {
    stereotype: "component",
    abstract: true,
    library: "vek.ui.core",
    specialSettings: { componentData: "any" },
    version: "0.0",
  },
  {
    constructor: function (this: Component, ...args: ManagedArguments) {
      const settings = (args[0] && typeof args[0] === "object" ? args[0] : args[1]) ?? {};
      const proxy: ComponentMetadata | undefined = settings._metadataProxy;
      if (proxy)
        Object.assign(this, { _oMetadataProxy: proxy, _oManifest: proxy._oManifest, getMetadata: () => proxy });
      this._mManifestModels = { ...settings._manifestModels };
      this._mServices = Object.create(null);
      delete settings._metadataProxy;
      delete settings._manifestModels;
      (ManagedObject as any).apply(this, args);
    },

    register(): void {
      componentRegistry.registerObject(this);
    },

    _initCompositeSupport(settings?: { componentData?: unknown }): void {
      if (this._oManifest?.getEntry("/vek.pelto/extends/extensions")) {
        CustomizingConfiguration.activateForComponentInstance(this);
      }
      this.getMetadata().onInitComponent();
      this._bIsCounted = true;
      this.oComponentData = settings?.componentData;
      this.getMetadata().init();
      this.initComponentModels();
      listenToWindow(this);
    },

    initComponentModels(): void {
      const metadata = this.getMetadata();
      if (metadata.isBaseClass()) return;
      const manifests = [this.getManifestObject()];
      for (let parent = metadata._getComponentParent(); parent; parent = parent._getComponentParent()) {
        manifests.push(parent.getManifestObject());
      }
      const configurations = Component._createManifestModelConfigurations({
        models: this._getManifestEntry("/vek.pelto/models", true) ?? {},
        dataSources: this._getManifestEntry("/vek.app/dataSources", true) ?? {},
        manifests,
      });
      for (const name in this._mManifestModels) delete configurations[name];
      Object.assign(this._mManifestModels, Component._createManifestModels(configurations, String(this)));
      for (const [name, model] of Object.entries(this._mManifestModels)) this.setModel(model, name || undefined);
    },

    getManifest(): Descriptor {
      return this.getMetadata().getManifest();
    },

    getManifestEntry(key: string): any {
      return this._getManifestEntry(key);
    },

    _getManifestEntry(key: string, merged?: boolean): any {
      return this.getMetadata().getManifestEntry(key, merged);
    },

    getManifestObject(): Manifest {
      return this._oManifest ?? this.getMetadata().getManifestObject();
    },

    getComponentData(): any {
      return this.oComponentData;
    },

    /** The component's own bus, not the Core's. */
    getEventBus(): EventBus {
      this._oEventBus ??= new EventBus();
      return this._oEventBus;
    },

    /** The interface of a service that the descriptor declares. */
    async getService(name: string): Promise<any> {
      if (this._mServices[name]) return this._mServices[name].interface;
      const { factoryName, optional } = this._getManifestEntry("/vek.pelto/services", true)?.[name] ?? {};
      if (!factoryName) throw new Error(`Service ${name} not declared!`);
      const factory = ServiceFactoryRegistry.get(factoryName);
      if (!factory) {
        const message = `The ServiceFactory ${factoryName} for Service ${name} not found in ServiceFactoryRegistry!`;
        if (!optional) log.error(message);
        throw new Error(message);
      }
      const instance = await factory.createInstance({ scopeObject: this, scopeType: "component" });
      this._mServices[name] = { instance, interface: instance.getInterface() };
      return this._mServices[name].interface;
    },

    /**
     * Whether users would lose something with the component: edits in its models that have not been sent, files that
     * have not arrived, or what is still being typed or was refused. A shell asks them before it ends an app. An app with
     * work elsewhere overrides this method, and calls it for these.
     */
    hasUnsavedWork(): boolean {
      const field = typedText.getField();
      // What is typed into a filter is no work.
      const isForRecord = () =>
        !!field && shownRecords.textsOf(field).some(({ binding }) => shownRecords.at(binding).context);
      return (
        (!!field?._isTyping() && isForRecord()) ||
        leftEntries.exist() ||
        contents.models(this).some((model) => model._hasUnsentChanges() || sentChanges.areOverdueOf(model)) ||
        contents.senders(this).some((control) => control._hasUnsentWork())
      );
    },

    /** Objects that the work creates belong to this component. */
    runAsOwner<Result>(work: () => Result): Result {
      return ownership.run(this.getId(), work);
    },

    getInterface(): any {
      return this;
    },

    /** Runs after the children's end, which may still need the models, and also when the start has failed. */
    deregister(): void {
      for (const [type, field] of Object.entries(WINDOW_HANDLERS)) {
        if (this[field]) window.removeEventListener(type, this[field]);
        delete this[field];
      }
      for (const { instance } of Object.values(this._mServices)) isolate(() => instance.destroy?.());
      for (const model of Object.values(this._mManifestModels)) model.destroy();
      this._oEventBus?.destroy();
      CustomizingConfiguration.deactivateForComponentInstance(this);
      if (this._bIsCounted) this.getMetadata().onExitComponent();
      vek.ui.getCore().deregisterObject(this);
    },
  },
  ComponentMetadata,
);

/** A self-contained part of an application, described by a manifest. `vek.ui.component` loads and creates one. */
const Component = Object.assign(componentClass, {
  /** Hears of each descriptor that is loaded asynchronously ahead of its class. */
  /** What an app's content needs, asked for once its class is there. Installed by the library that applies changes. */
  _fnBeforeContent: undefined as ((componentClassName: string) => Promise<unknown>) | undefined,
  _fnLoadComponentCallback: null as ((configuration: ComponentConfiguration, manifest: Manifest) => void) | null,
  _createManifestModelConfigurations: manifestModels.configure,
  _createManifestModels: manifestModels.create,

  getOwnerIdFor: ownership.idFor,

  getOwnerComponentFor: <Owner = Component>(object: unknown): Owner | undefined =>
    componentRegistry.getComponent<Owner>(ownership.idFor(object)),

  /** @deprecated Customizing follows the life of the components. */
  activateCustomizing(_name: string): void {},

  /** @deprecated Customizing follows the life of the components. */
  deactivateCustomizing(_name: string): void {},
});

function listenToWindow(component: Component): void {
  if (component.onWindowError) {
    component._fnWindowErrorHandler = ({ message, filename, lineno }) =>
      component.onWindowError?.(message, filename, lineno);
  }
  if (component.onWindowBeforeUnload) {
    component._fnWindowBeforeUnloadHandler = (event) =>
      component.onWindowBeforeUnload?.(event) && event.preventDefault();
  }
  if (component.onWindowUnload) component._fnWindowUnloadHandler = (event) => component.onWindowUnload?.(event);
  for (const [type, field] of Object.entries(WINDOW_HANDLERS)) {
    if (component[field]) window.addEventListener(type, component[field]);
  }
}

declare global {
  interface VekTypes {
    "vek.ui.core.Component": Component;
  }
  interface VekUi {
    component: typeof createComponent;
  }
}

vek.ui.component = createComponent;
measure._setComponentFinder((source) => {
  const owner = Component.getOwnerComponentFor(source);
  const appVersion = owner?.getManifestEntry("/vek.app/applicationVersion/version") ?? "";
  return owner && { component: owner.getMetadata().getComponentName(), appVersion };
});

export default Component;
