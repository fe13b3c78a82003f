/*
 * Builds the header of an object page from the record at "/headerTitle" of a JSON model.
 * `connectToComponent` is the way in: it builds at once if the model has data, and otherwise waits
 * for a request to complete. The awaited model and the last record are kept, so that repeated
 * calls neither pile up listeners nor rebuild the same header.
 */
import "../BlockBase";
import "../ModelMapping";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import Controller from "vek/ui/core/mvc/Controller";
import Context from "vek/ui/model/Context";
import type JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import objects from "vek.util.objects";
import script from "vek.util.script";
import type ObjectPageHeader from "../ObjectPageHeader";
import type ObjectPageLayout from "../ObjectPageLayout";

interface Factory extends Declared<typeof Factory> {
  _oHeader?: ObjectPageHeader;
  /** What the header was built from. */
  _oHeaderRecord?: unknown;
  _oAwaitedModel?: JSONModel;
}

/** Makes the controls of an object page from the records of its configuration. */
const Factory = defineClass("vek.uxap.component.ObjectPageLayoutUXDrivenFactory").extends(
  Controller,
  {},
  {
    connectToComponent(model: JSONModel): void {
      model.setDefaultBindingMode("OneWay");
      // Ends the wait for an earlier model, so that at most one listener is attached at a time.
      this._stopWaiting();
      if (script.isEmptyObject(model.getData())) {
        this._oAwaitedModel = model;
        model.attachRequestCompleted(this._onLoaded, this);
      } else {
        this._buildHeader(model);
      }
    },

    _onLoaded(): void {
      // Read first, because `_stopWaiting` clears the field.
      const model = this._oAwaitedModel as JSONModel;
      this._stopWaiting();
      this._buildHeader(model);
    },

    _stopWaiting(): void {
      this._oAwaitedModel?.detachRequestCompleted(this._onLoaded, this);
      this._oAwaitedModel = undefined;
    },

    _buildHeader(model: JSONModel): void {
      const page = this.byId<ObjectPageLayout>("ObjectPageLayout");
      const record = model.getProperty("/headerTitle");
      // Compared by identity, so a new record object leads to a new header even if its contents
      // are equal. At the start the field is undefined, so a model without the record leaves the
      // page's header alone.
      if (!page || record === this._oHeaderRecord) return;
      this._oHeaderRecord = record;
      // First, since the new header may have the same id.
      page.destroyHeaderTitle();
      if (!record) return;
      try {
        this._oHeader = this.controlFactory(page.getId(), new Context(model, "/headerTitle")) as ObjectPageHeader;
        page.setHeaderTitle(this._oHeader);
      } catch (error) {
        log.error(`ObjectPageLayoutFactory :: error in header creation from config: ${error}`);
      }
    },

    /** The record names its class under `Type`, and a listener by the dotted name of a global function. */
    controlFactory(_parentId: string, context: Context): Control | undefined {
      try {
        const record = context.getObject();
        // The class has to be loaded when this call returns, since the next line reads it by its
        // global name.
        if (!objects.getObject(record.Type)) vek.util.require(record.Type);
        const metadata = objects.getObject(record.Type).getMetadata();
        for (const name of Object.keys(metadata.getAllEvents())) {
          // Has to precede the creation, which needs a function as listener.
          if (typeof record[name] === "string") record[name] = this.convertEventHandler(record[name]);
        }
        const control: Control = ManagedObject.create(record);
        for (const name of Object.keys(metadata.getAllProperties())) {
          // A value that is a binding itself, to the app's data, stays one.
          if (!record[name] || control.isBound(name)) continue;
          // A title in the record at "/headerTitle" is bound to
          // `objectPageLayoutMetadata>/headerTitle/` plus the property's name, and so follows the
          // model. Values such as false, 0 or an empty string were passed over and get no binding.
          control.bindProperty(name, `objectPageLayoutMetadata>${context.getPath()}/${name}`);
        }
        return control;
      } catch (error) {
        log.error(`ObjectPageLayoutFactory :: error in control creation from config: ${error}`);
        return undefined;
      }
    },

    convertEventHandler(name: string): unknown {
      // For "app.actions.onPress" the owner is the global `app.actions`; a name without dots is
      // looked up on `window`.
      const parts = name.split(".");
      const owner = parts.length > 1 ? objects.getObject(parts.slice(0, -1).join(".")) : window;
      if (owner) return owner[parts[parts.length - 1]];
      log.error(
        `ObjectPageLayoutFactory :: undefined event handler: ${name}. Did you forget to require its static class?`,
      );
      return undefined;
    },

    onExit(): void {
      // A request that completes after the view is gone must not call back into this controller.
      this._stopWaiting();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.component.ObjectPageLayoutUXDrivenFactory": Factory;
  }
}

export default Factory;
