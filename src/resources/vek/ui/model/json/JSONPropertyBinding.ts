import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientPropertyBinding from "../ClientPropertyBinding";
import RecordContext from "../records/RecordContext";
import type { Value, Values } from "../types";
import type JSONModel from "./JSONModel";

interface JSONPropertyBinding extends Declared<typeof JSONPropertyBinding> {
  /** The record from which the value was read. */
  _oHolder?: object;
  /** Of a record or a list: how many changes the model had seen when it was reported last; null while that is done. */
  _iChanges?: number | null;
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
        model._oBindings.regroup(this);
        this._oHolder = model._oLastHolder;
      }
      if (this._iChanges === undefined && isObject(value)) this._iChanges = model._iChanges;
      return value;
    },

    /** Each check asks the bindings of all rows, most of which read a member of their entry that is as it was. */
    checkUpdate(force?: boolean): void {
      const { oContext: context, _oHolder: holder } = this;
      if (!force && holder && context instanceof RecordContext && context._getRecord() === holder) {
        const value = (holder as Values)[this.sPath];
        if (value !== undefined && Object.is(value, this.oValue) && !isObject(value)) return;
      }
      if (isObject(this.oValue) && !this._isPaused()) this._checkWithin(force);
      else ClientPropertyBinding.prototype.checkUpdate.call(this, force);
    },

    /** What a record holds changes in place, so comparing it with itself would show nothing. */
    _checkWithin(force?: boolean): void {
      const model = this.oModel as JSONModel;
      const hasChanged = this._iChanges !== null && this._iChanges !== model._iChanges;
      if (hasChanged) this._iChanges = null;
      ClientPropertyBinding.prototype.checkUpdate.call(this, force || hasChanged);
      // What listeners have changed in answer doesn't call them again, or some would never end.
      if (hasChanged) this._iChanges = model._iChanges;
    },

    _getWatched(): unknown[] {
      return [this._oHolder];
    },
  },
);

const isObject = (value: Value): boolean => typeof value === "object" && value !== null;

declare global {
  interface VekTypes {
    "vek.ui.model.json.JSONPropertyBinding": JSONPropertyBinding;
  }
}

export default JSONPropertyBinding;
