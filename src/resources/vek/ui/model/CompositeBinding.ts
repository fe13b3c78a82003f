import defineClass, { type Declared } from "vek/ui/base/defineClass";
import leftEntries, { type Shower } from "vek/ui/base/leftEntries";
import BindingMode from "./BindingMode";
import ChangeReason from "./ChangeReason";
import CompositeType from "./CompositeType";
import type DataState from "./DataState";
import type Model from "./Model";
import PropertyBinding from "./PropertyBinding";
import type SimpleType from "./SimpleType";
import conversion from "./type/conversion";
import type { Handler, MaybeContext, Value } from "./types";

interface CompositeBinding extends Declared<typeof CompositeBinding> {
  aBindings: PropertyBinding[];
  /** The parts' values at the last change event. */
  aValues?: Value[];
  bRawValues?: boolean;
  /** Set while all parts are worked on, so that one change is reported for them. */
  bPreventUpdate: boolean;
}

/** Binds one property to several values, which a formatter or a composite type puts together. */
const CompositeBinding = defineClass("vek.ui.model.CompositeBinding").extends(
  PropertyBinding,
  { publicMethods: ["getBindings", "attachChange", "detachChange"] },
  {
    constructor: function (this: CompositeBinding, parts: PropertyBinding[], rawValues?: boolean) {
      PropertyBinding.call(this, undefined as never, "");
      this.aBindings = parts;
      this.aValues = undefined;
      this.bRawValues = rawValues;
      this.bPreventUpdate = false;
    },

    getBindings(): PropertyBinding[] {
      return this.aBindings;
    },

    _getParts(): readonly PropertyBinding[] {
      return this.aBindings;
    },

    getPath(): string {
      return undefined as never;
    },

    updateRequired(model?: Model): boolean {
      return this.aBindings.some((part) => part.updateRequired(model));
    },

    isResolved(): boolean {
      return this.aBindings.length > 0 && this.aBindings.every((part) => part.isResolved());
    },

    hasValidation(): boolean {
      return !!this.oType || this.aBindings.some((part) => part.hasValidation());
    },

    setType(type: SimpleType | null | undefined, internalType?: string): void {
      if (type && !(type instanceof CompositeType)) {
        throw new Error("Only CompositeType can be used as type for composite bindings!");
      }
      PropertyBinding.prototype.setType.call(this, type, internalType);
      if (type) this.bRawValues = type.getUseRawValues();
    },

    setContext(context: MaybeContext): void {
      withAllParts(this, (part) => {
        if (!context || part.updateRequired(context.getModel())) part.setContext(context);
      });
      this.checkUpdate();
    },

    _isUnconfirmed(): boolean {
      return this.aBindings.some((part) => part._isUnconfirmed());
    },

    /** What a formatter makes of its parts was entered elsewhere. */
    _isTurnedDown(): boolean {
      return !this.fnFormatter && this.aBindings.some((part) => part._isTurnedDown());
    },

    _isUnread(): boolean {
      return this.aBindings.some((part) => part._isUnread());
    },

    _isRefusing(): boolean {
      return this.aBindings.some((part) => part._isRefusing());
    },

    /** Saves ask for the parts, since these are their model's. */
    _refuse(value: Value, shower?: Shower): void {
      PropertyBinding.prototype._refuse.call(this, value);
      if (shower) for (const part of this.aBindings) leftEntries.refuse(shower, part);
    },

    _forgetRefused(): void {
      for (const part of this.aBindings) leftEntries.accept(part);
      PropertyBinding.prototype._forgetRefused.call(this);
    },

    _watchRecord(): void {
      for (const part of this.aBindings) part._watchRecord?.();
    },

    getValue(): Value[] {
      return this.aBindings.map((part) => part.getValue());
    },

    getOriginalValue(): Value[] {
      return this.aBindings.map((part) => part.getDataState().getOriginalValue());
    },

    setValue(values: Value[]): unknown {
      if (this.bSuspended) return undefined;
      const results = this.aBindings.map((part, index) =>
        values[index] === undefined ? undefined : part.setValue(values[index]),
      );
      this.oDataState?.setValue(this.getValue());
      return !results.includes(false);
    },

    getExternalValue(): Value {
      const values = partValues(this);
      if (this.fnFormatter) return this.fnFormatter(...values);
      if (this.oType) return this.oType.formatValue(values, this.sInternalType);
      return values.length > 1 ? values.join(" ") : values[0];
    },

    _writeExternalValue(value: Value, shower?: Shower): undefined {
      const type = this.oType as CompositeType | undefined;
      let values: Value[];
      if (type) {
        const current = type.getParseWithValues() ? partValues(this) : undefined;
        const partTypes = this.aBindings.map((part) => part.getType());
        values = this._readEntry(type, value, current, partTypes);
      } else {
        values = typeof value === "string" ? value.split(" ") : [value];
      }
      if (this.bRawValues) {
        if (this.setValue(values) === false) conversion.refuseForRecord();
        return undefined;
      }
      this.aBindings.forEach((part, index) => {
        if (values[index] !== undefined) part.setExternalValue(values[index], shower);
      });
      return undefined;
    },

    initialize(): void {
      withAllParts(this, (part) => part.initialize());
      this.checkUpdate(true);
    },

    checkUpdate(force?: boolean): void {
      if (this.bPreventUpdate || this._isPaused()) return;
      const values: Value[] = this.getValue();
      if (!force && values.every((value, index) => this.aValues && Object.is(value, this.aValues[index]))) return;
      this.aValues = values;
      this._fireChange({ reason: ChangeReason.Change });
      this.checkDataState();
    },

    refresh(force?: Value): void {
      for (const part of this.aBindings) part.refresh(force);
    },

    suspend(): void {
      this.bSuspended = true;
      for (const part of this.aBindings) part.suspend();
    },

    resume(): void {
      withAllParts(this, (part) => part.resume());
      PropertyBinding.prototype.resume.call(this);
    },

    attachChange(handler: Handler, listener?: object): void {
      if (!this.hasListeners("change")) for (const part of this.aBindings) part.attachChange(onPartChange, this);
      this.attachEvent("change", handler, listener);
    },

    detachChange(handler: Handler, listener?: object): void {
      this.detachEvent("change", handler, listener);
      if (!this.hasListeners("change")) for (const part of this.aBindings) part.detachChange(onPartChange, this);
    },

    attachAggregatedDataStateChange(handler: Handler, listener?: object): void {
      for (const part of this.aBindings) {
        part.detachAggregatedDataStateChange(onPartDataStateChange, this);
        part.attachAggregatedDataStateChange(onPartDataStateChange, this);
      }
      PropertyBinding.prototype.attachAggregatedDataStateChange.call(this, handler, listener);
    },

    _updateDataState(dataState: DataState): void {
      const states = this.aBindings.map((part) => part.getDataState());
      dataState
        .setValue(this.getValue())
        .setOriginalValue(this.getOriginalValue())
        .setModelMessages(states.flatMap((state) => state.getMessages()))
        .setLaundering(states.some((state) => state.isLaundering()));
    },

    destroy(): void {
      PropertyBinding.prototype.destroy.call(this);
      for (const part of this.aBindings) part.destroy();
    },
  },
);

function partValues({ aBindings: parts, bRawValues: raw }: CompositeBinding): Value[] {
  return parts.map((part) => (raw ? part.getValue() : part.getExternalValue()));
}

function withAllParts(binding: CompositeBinding, action: (part: PropertyBinding) => void): void {
  binding.bPreventUpdate = true;
  try {
    binding.aBindings.forEach(action);
  } finally {
    binding.bPreventUpdate = false;
  }
}

function onPartChange(this: CompositeBinding, event: Value): void {
  const part: PropertyBinding = event.getSource();
  if (part.getBindingMode() === BindingMode.OneTime && part.isResolved()) part.detachChange(onPartChange, this);
  this.checkUpdate(true);
}

function onPartDataStateChange(this: CompositeBinding): void {
  if (!this.bPreventUpdate) this.checkDataState();
}

declare global {
  interface VekTypes {
    "vek.ui.model.CompositeBinding": CompositeBinding;
  }
}

export default CompositeBinding;
