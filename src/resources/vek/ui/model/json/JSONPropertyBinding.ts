import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientPropertyBinding from "../ClientPropertyBinding";
import RecordContext from "../records/RecordContext";
import type { Value, Values } from "../types";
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
      if (model._oLastHolder !== this._oHolder) {
        model._oBindings.forgetReaders();
        this._oHolder = model._oLastHolder;
      }
      return value;
    },

    /** Each check asks the bindings of all rows, most of which read a member of their entry that is as it was. */
    checkUpdate(force?: boolean): void {
      const { oContext: context, _oHolder: holder } = this;
      if (!force && holder && context instanceof RecordContext && context._getRecord() === holder) {
        const value = (holder as Values)[this.sPath];
        if (value !== undefined && Object.is(value, this.oValue)) return;
      }
      ClientPropertyBinding.prototype.checkUpdate.call(this, force);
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
