import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import UIComponent from "vek/ui/core/UIComponent";
import ApplicationController from "vek/ui/generic/app/ApplicationController";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";

interface AppComponent extends Declared<typeof AppComponent> {
  _oApplicationController?: ApplicationController;
}

/** The component of an app whose default model is an OData V2 service. */
const AppComponent = defineClass("vek.suite.ui.generic.template.lib.AppComponent").extends(
  UIComponent,
  { library: "vek.suite.ui.generic.template" },
  {
    /** One for the whole app, so that all its submits share a queue. It ends with the component. */
    getApplicationController(): ApplicationController {
      this._oApplicationController ??= new ApplicationController(this.getModel() as ODataModel);
      return this._oApplicationController;
    },

    deregister(): void {
      this._oApplicationController?.destroy();
      UIComponent.prototype.deregister.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.suite.ui.generic.template.lib.AppComponent": AppComponent;
  }
}

export default AppComponent;
