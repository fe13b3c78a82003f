import defineClass, { type Declared, type ManagedArguments } from "vek/ui/base/defineClass";
import Component from "vek/ui/core/Component";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import type UIComponent from "vek/ui/core/UIComponent";
import JSONModel from "vek/ui/model/json/JSONModel";
import Model from "vek/ui/model/Model";
import sjax from "vek.util.sjax";
import ApplicationMetadata from "./ApplicationMetadata";

interface Application extends Declared<typeof Application> {
  _oContainer: ComponentContainer | undefined;
  onError?(message: string, file: string, line: number): void;
}

/** @deprecated The older way to start an app, of which a page can have one. Use a component. */
const Application = defineClass("vek.ui.app.Application").extends(
  Component,
  {
    abstract: true,
    deprecated: true,
    publicMethods: ["getView"],
    properties: {
      /** The id of the node that shows the root component; by default the body does. */
      root: { type: "string" },
      config: { type: "any" },
    },
    aggregations: { rootComponent: { type: "vek.ui.core.UIComponent", multiple: false } },
  },
  {
    constructor: function (this: Application, ...args: ManagedArguments) {
      if (vek.ui.getApplication) throw new Error("Only one instance of vek.ui.app.Application is allowed");
      if (this.onError) this.onWindowError = this.onError;
      this.onWindowBeforeUnload = this.onBeforeExit;
      this.onWindowUnload = this.onExit;
      Reflect.apply(Component, this, args);
      vek.ui.getApplication = () => this;
      vek.ui.getCore().attachInit(() => this.bIsDestroyed || start(this));
    },

    createRootComponent(): UIComponent | undefined {
      const name = (this.getMetadata() as ApplicationMetadata).getRootComponent();
      return name ? vek.ui.component<UIComponent>({ name }) : undefined;
    },

    getView(): UIComponent | null {
      return this.getRootComponent();
    },

    /** Takes a model, the data for one, or the URL of that data. */
    setConfig<This>(this: This, config?: unknown): This {
      const loaded = typeof config === "string" ? sjax.syncGetJSON(config) : { success: true, data: config };
      if (!loaded.success) throw new Error(`Could not load config file: ${config}`);
      const { data } = loaded;
      const isData = data && typeof data === "object" && !(data instanceof Model);
      (this as Application).setProperty("config", isData ? new JSONModel(data) : data);
      return this;
    },

    /** Runs once the root component is in place. */
    main(): void {},

    onBeforeExit(): void {},

    onExit(): void {},

    destroy(suppressInvalidate?: boolean | "KeepDom"): void {
      if (vek.ui.getApplication?.() === this) delete vek.ui.getApplication;
      this._oContainer?.destroy();
      Component.prototype.destroy.call(this, suppressInvalidate);
    },
  },
  ApplicationMetadata,
);

function start(application: Application): void {
  const component = application.createRootComponent();
  if (component) {
    application.setRootComponent(component);
    application._oContainer = new ComponentContainer({ component }).placeAt(application.getRoot() || document.body);
  }
  application.main();
}

declare global {
  interface VekTypes {
    "vek.ui.app.Application": Application;
  }
  interface VekUi {
    /** There while an application exists. */
    getApplication?(): Application;
  }
}

export default Application;
