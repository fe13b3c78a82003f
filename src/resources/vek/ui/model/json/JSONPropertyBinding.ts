import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientPropertyBinding from "../ClientPropertyBinding";
import type { Value } from "../types";
import type JSONModel from "./JSONModel";

interface JSONPropertyBinding extends Declared<typeof JSONPropertyBinding> {
  /** The record from which the value was read. */
  _oHolder?: object;
}

/** Binds one value of a JSON model, and tells the model which record it reads. */
const JSONPropertyBinding = defineClass("vek.ui.model.json.JSONPropertyBinding").extends(
  ClientPropertyBinding,
  {},
  {
    _getValue(): Value {
      const model = this.oModel as JSONModel;
      const value = model.getProperty(this.sPath, this.oContext);
      if (model._oLastHolder !== this._oHolder) model._oBindings.forgetReaders();
      this._oHolder = model._oLastHolder;
      return value;
    },

    _getWatched(): unknown[] {
      return [this._oHolder];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.json.JSONPropertyBinding": JSONPropertyBinding;
  }
}

export default JSONPropertyBinding;
