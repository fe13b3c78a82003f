import defineClass, { type Declared } from "vek/ui/base/defineClass";
import heldValues from "vek/ui/base/heldValues";
import script from "vek.util.script";
import ChangeReason from "./ChangeReason";
import type ClientModel from "./ClientModel";
import type DataState from "./DataState";
import findStrayPath from "./findStrayPath";
import PropertyBinding from "./PropertyBinding";
import RecordContext from "./records/RecordContext";
import type { MaybeContext, Value } from "./types";

interface ClientPropertyBinding extends Declared<typeof ClientPropertyBinding> {
  /** The value reported last. */
  oValue: Value;
  /** For which an entry was made that the model does not hold. */
  _oWatchedRecord?: unknown;
}

/** The property binding of a model that has its data at hand. */
const ClientPropertyBinding = defineClass("vek.ui.model.ClientPropertyBinding").extends(
  PropertyBinding,
  {},
  {
    constructor: function (this: ClientPropertyBinding, ...given: ConstructorParameters<typeof PropertyBinding>) {
      PropertyBinding.apply(this, given);
      this.oValue = this._getValue();
    },

    getValue(): Value {
      return this.oValue;
    },

    _initializeFor(listener: () => void): void {
      if (this._isPaused()) return;
      listener();
      this.checkDataState();
    },

    _getValue(): Value {
      return this.oModel.getProperty(this.sPath, this.oContext);
    },

    /**
     * Other bindings hear of the value after the running script, so the writing control is not disturbed.
     * @returns False if the model has no place for it. Nothing needs none, and what is meant for a record that is gone ends
     * with that.
     */
    setValue(value: Value): boolean {
      if (this.bSuspended) return true;
      const held = this._getValue();
      if (script.equal(held, value)) {
        // Another binding may have written it just now, of which this one has yet to hear.
        this.oValue = held;
        this.oDataState?.setValue(held);
        return true;
      }
      const { sPath: path, oContext: context } = this;
      if (!(this.oModel as ClientModel).setProperty(path, value, context, true)) {
        return isGone(context) || [held, value].every(heldValues.isNothing);
      }
      this.oValue = value;
      this.oDataState?.setValue(value);
      this.oModel.firePropertyChange({ reason: ChangeReason.Binding, path, context, value });
      return true;
    },

    setContext(context: MaybeContext): void {
      if (!this._takeContext(context) || !this.isRelative()) return;
      // Refused input must not stay for another record that happens to hold the same value.
      const dataState = this.oDataState;
      this.checkUpdate(dataState && (dataState.isControlDirty() || dataState.getControlMessages().length > 0));
      this.checkDataState();
    },

    _findFault(): string | undefined {
      return findStrayPath(this);
    },

    _watchRecord(): void {
      this._oWatchedRecord = this._getRecordKey();
    },

    checkUpdate(force?: boolean): void {
      if (this._isPaused()) return;
      const value = this._getValue();
      const isElsewhere = this._oWatchedRecord !== undefined && this._getRecordKey() !== this._oWatchedRecord;
      if (isElsewhere) this._oWatchedRecord = undefined;
      if (
        !force &&
        !isElsewhere &&
        (Object.is(value, this.oValue) || (typeof value === "object" && script.equal(value, this.oValue)))
      ) {
        return;
      }
      this.oValue = value;
      this._fireChange({ reason: ChangeReason.Change });
      this.checkDataState();
    },

    _updateDataState(dataState: DataState): void {
      PropertyBinding.prototype._updateDataState.call(this, dataState);
      dataState.setOriginalValue(this.oModel.getOriginalProperty(this.sPath, this.oContext));
      dataState.setLaundering(this.oModel.isLaundering(this.sPath, this.oContext));
    },
  },
);

const isGone = (context: MaybeContext): boolean =>
  context instanceof RecordContext && context._getRecord() === undefined;

// Most bindings watch none.
Object.assign(ClientPropertyBinding.prototype, { _oWatchedRecord: undefined });

declare global {
  interface VekTypes {
    "vek.ui.model.ClientPropertyBinding": ClientPropertyBinding;
  }
}

export default ClientPropertyBinding;
