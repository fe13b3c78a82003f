/*
 * Turns component data into a view whose controller builds the page's header from a JSON model.
 * `init` settles the view's configuration, and in mode JsonURL the model too, for `createContent`
 * to use. In mode JsonModel the model comes from outside, so the controller is connected when
 * properties are propagated.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type View from "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import type Factory from "./ObjectPageLayoutUXDrivenFactory.controller";

interface Component extends Declared<typeof Component> {
  /** Only a model that the component has made itself. */
  _oModel?: JSONModel;
  _oViewConfig?: { viewName: string; type: "XML"; viewData: { component: Component } };
  _oView?: View;
}

const MODEL = "objectPageLayoutMetadata";

/** Builds an object page from a configuration. Its component data is `mode` and `jsonConfigurationURL`. */
const Component = defineClass("vek.uxap.component.Component").extends(
  UIComponent,
  {},
  {
    init(): void {
      const { mode, jsonConfigurationURL } = this.oComponentData ?? {};
      if (mode === "JsonURL") this._oModel = new JSONModel(jsonConfigurationURL);
      if (mode === "JsonURL" || mode === "JsonModel") {
        const viewName = "vek.uxap.component.ObjectPageLayoutUXDrivenFactory";
        this._oViewConfig = { viewName, type: "XML", viewData: { component: this } };
      } else {
        log.error(
          "UxAPComponent :: missing bootstrap information. Expecting one of the following: JsonURL, JsonModel and FacetsAnnotation",
        );
      }
      // Comes last because `createContent` reads the two fields set above.
      UIComponent.prototype.init.call(this);
    },

    createContent(): View | undefined {
      // With an unknown mode there is no configuration, and the component stays without content.
      this._oView = this._oViewConfig && vek.ui.view(this._oViewConfig);
      if (this._oModel) {
        this._oView?.getController<Factory>()?.connectToComponent(this._oModel);
        this._oView?.setModel(this._oModel, MODEL);
      }
      return this._oView;
    },

    propagateProperties(which?: string | true): void {
      // In mode JsonURL `createContent` makes the connection. This may run repeatedly with the
      // same model; the controller skips a header record that it has already used.
      const model = this.oComponentData?.mode === "JsonModel" && this.getModel<JSONModel>(MODEL);
      if (model) this._oView?.getController<Factory>()?.connectToComponent(model);
      UIComponent.prototype.propagateProperties.call(this, which);
    },

    exit(): void {
      // The content goes before the model to which its controls are bound.
      this.destroyAggregation("rootControl", true);
      this._oModel?.destroy();
      this._oView = this._oModel = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.component.Component": Component;
  }
}

export default Component;
