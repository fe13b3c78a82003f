// biome-ignore-all lint/suspicious/noExplicitAny: bound values are whatever a model holds.

import type Model from "vek/ui/model/Model";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import log from "vek.util.log";
import script from "vek.util.script";
import type { BindableName } from "../accessors";
import bindingFaults from "../bindingFaults";
import bindingInfo, { type BindingInfo, type BindingPart, type StoredBindingInfo } from "../bindingInfo";
import canBeMarked from "../canBeMarked";
import Entry from "../Entry";
import heldValues from "../heldValues";
import type ManagedObject from "../ManagedObject";
import type { AggregationInfo, PropertyInfo } from "../settingInfo";
import showing from "../showing";
import type { Typing } from "../typedText";
import unfinished from "../unfinished";
import userWork from "../userWork";
import family from "./family";

const MODES = ["OneWay", "TwoWay", "OneTime"];

/** Binds properties, and carries their values to and from the model. */
const propertyBindings = {
  /** Takes a binding info, or a path with a type or formatter and a mode. */
  bindProperty<This extends ManagedObject>(
    this: This,
    name: BindableName<This> & string,
    target: (BindingInfo & ThisType<This>) | string,
    typeOrFormatter?: any,
    mode?: BindingPart["mode"],
  ): This {
    settingOf(this, name);
    const given = normalize(typeof target === "string" ? fromPath(target, typeOrFormatter, mode) : target);
    if (this.isBound(name)) this.unbindProperty(name, true);
    const info = bindingInfo.take(given);
    this.mBindingInfos[name] = info;
    if (this._hasModelsFor(info)) this._bindProperty(name, info);
    return this;
  },

  _bindProperty(this: ManagedObject, name: string, info: StoredBindingInfo): void {
    const setting = settingOf(this, name);
    const targetType = (setting as AggregationInfo).altTypes?.[0] ?? setting.type;
    const parts = info.parts as BindingPart[];
    const binding: PropertyBinding =
      parts.length > 1 || info.formatter?.textFragments
        ? createComposite(this, name, info, targetType)
        : createPart(this, name, parts[0], info, targetType);
    binding.setFormatter(info.formatter?.bind(this));

    info.binding = binding;
    // No closure: that would hold what this call knows, for each bound property of each row.
    info.modelChangeHandler = takeValue.bind(undefined, this, name);
    binding.attachChange(info.modelChangeHandler);
    if (this.refreshDataState) {
      info.dataStateChangeHandler = reportDataState.bind(undefined, this, name, binding);
      binding.attachAggregatedDataStateChange(info.dataStateChangeHandler);
    }
    binding.attachEvents(info.events);
    if (info.events) binding.initialize();
    else binding._initializeFor(info.modelChangeHandler);
  },

  /** @param keepValue Otherwise the property goes back to its default. */
  unbindProperty<This extends ManagedObject>(this: This, name: string, keepValue?: boolean): This {
    const info = this.mBindingInfos[name];
    if (info) {
      unfinished.leaveBinding(this, name);
      this._dropBinding(info);
      delete this.mBindingInfos[name];
      if (!keepValue) family.call(this, settingOf(this, name)._sMutator, null);
    }
    return this;
  },

  /** Brings the model's value into the property. */
  updateProperty(this: ManagedObject, name: string): void {
    const info = this.mBindingInfos[name];
    if (!info?.binding || info.skipPropertyUpdate) return;
    const { binding } = info;
    // Each bound setting of each row has such a record, and most never need this entry.
    if (info.isOverridden) info.isOverridden = false;
    try {
      setFromModel(this, name, info, readValue(this, name, binding));
    } catch (error) {
      if (!isException(error, "FormatException")) throw error;
      const oldValue = family.call(this, settingOf(this, name)._sGetter);
      const change = describe(this, name, binding, binding.getValue(), oldValue);
      log.warning(`${this} can't show a value: ${error.message}`, `property "${name}"`);
      this.fireFormatError({ ...change, exception: error, message: error.message });
      setFromModel(this, name, info, null);
    }
  },

  /** `updateProperty` for one who serves many bindings: a value that can't be shown leaves the property empty. */
  _updateOrEmpty(this: ManagedObject, name: string): void {
    try {
      this.updateProperty(name);
    } catch (error) {
      bindingFaults.report(error, this, name);
      showNothing(this, name);
    }
  },

  /** After a binding has delivered: a value that did not fit the former limits may fit the new ones. */
  _offerCorrectedAgain(this: ManagedObject, delivered: string): void {
    const limits = this.aLimitSettings;
    if (!limits?.includes(delivered)) return;
    for (const name of new Set([...limits, ...Object.keys(this.mBindingInfos)])) {
      if (name !== delivered && this.mBindingInfos[name]?.isCorrected) this._updateOrEmpty(name);
    }
  },

  /** Brings the property's new value into the model, if it is bound two ways and not merely being shown. */
  updateModelProperty(this: ManagedObject, name: string, newValue: unknown, oldValue: unknown): void {
    const info = this._mBindingInfos?.[name];
    const binding: PropertyBinding | undefined = info?.binding;
    if (!info || !binding || info.skipModelUpdate) return;
    if (Entry.holds(this, name)) {
      info.isOverridden = binding.getBindingMode() === "OneWay";
      return;
    }
    info.isCorrected = showing.covers(this);
    if (info.isCorrected || binding.isSuspended()) return;
    info.isOverridden = binding.getBindingMode() === "OneWay";
    if (binding.getBindingMode() !== "TwoWay") return;
    userWork.noteEntry(this);
    // A field can refuse a text by itself, and has told of that, too.
    const wasRefusing = binding._isRefusing();
    try {
      writeToModel(this, info, newValue);
      // The model or the type may have put the value into another form.
      if (!heldValues.isSameForUsers(heldValues.of(this, name), newValue)) this._updateOrEmpty(name);
    } catch (error) {
      const isRefusal = isException(error, "ParseException") || isException(error, "ValidateException");
      const failure = {
        ...describe(this, name, binding, newValue, oldValue),
        exception: error as Error,
        message: isRefusal ? error.message : binding._textOfFailure(),
      };
      // A field keeps and marks its text. What can't do so goes back to what the model holds.
      if ((isForNobody(failure.exception) || !canBeMarked(this)) && !("_enterAgain" in this)) {
        binding._forgetRefused();
        this._updateOrEmpty(name);
      }
      if (isException(error, "ParseException")) this.fireParseError(failure);
      else this.fireValidationError(failure);
      // A type of the app's is broken. It has refused the entry nevertheless, and users have been told.
      if (!isRefusal) throw error;
      return;
    }
    if (wasRefusing || binding.hasValidation())
      this.fireValidationSuccess(describe(this, name, binding, newValue, oldValue));
  },
};

/** After the binding has reported another value. */
function takeValue(object: ManagedObject, name: string): void {
  const info = object.mBindingInfos[name];
  const binding: PropertyBinding = info.binding;
  object._updateOrEmpty(name);
  object._offerCorrectedAgain(name);
  binding._dropControlMessages();
  binding._forgetRefused();
  // What the object has just written takes the place of what it had kept from before.
  if (!info.skipPropertyUpdate) (object as Partial<Typing>)._onValueDelivered?.(name);
  if (binding.getBindingMode() === "OneTime" && binding.isResolved()) object._endBinding(info);
}

function reportDataState(object: ManagedObject, name: string, binding: PropertyBinding): void {
  object.refreshDataState?.(name, binding.getDataState());
}

function settingOf(object: ManagedObject, name: string): PropertyInfo | AggregationInfo {
  const setting = object.getMetadata().getPropertyLikeSetting(name);
  if (!setting) throw new Error(`Property "${name}" does not exist in ${object}`);
  return setting;
}

function fromPath(path: string, typeOrFormatter: any, mode: BindingPart["mode"]): BindingInfo {
  return typeof typeOrFormatter === "function"
    ? { parts: [{ path, mode }], formatter: typeOrFormatter }
    : { parts: [{ path, mode, type: typeOrFormatter ?? undefined }] };
}

/** Gives the record a list of parts, each with its model's name apart from its path. */
function normalize(info: BindingInfo): StoredBindingInfo {
  if (!info.parts) {
    const { path, type, suspended, formatOptions, constraints, model, mode } = info;
    info.parts = [{ path, type, suspended, formatOptions, constraints, model, mode }];
    // Not deleted: that would make the record slow to copy, which happens for each row of a list.
    info.path = undefined;
    if (mode) info.mode = undefined;
    if (model) info.model = undefined;
  }
  for (const [index, given] of info.parts.entries()) {
    const part = bindingInfo.splitPath<BindingPart>(typeof given === "string" ? { path: given } : given);
    if (info.formatter && part.mode !== "OneTime") part.mode = "OneWay";
    if (part !== given) info.parts[index] = part;
  }
  return info as StoredBindingInfo;
}

function createPart(
  object: ManagedObject,
  setting: string,
  part: BindingPart,
  info: BindingInfo,
  targetType: string,
): PropertyBinding {
  const model = object.getModel(part.model) as Model;
  const type = createType(object, setting, part);
  const binding = model.bindProperty(part.path as string, object._getShownContext(part.model), info.parameters);
  binding.setType(type, type ? targetType : ownFormOf(part, info, targetType, settingOf(object, setting)));
  binding.setFormatter(part.formatter?.bind(object));
  if (part.suspended) binding.suspend();
  const isMisspelt = part.mode && !MODES.includes(part.mode);
  if (isMisspelt) bindingFaults.tell(object, setting, `There is no mode "${part.mode}"`);
  binding.setBindingMode((!isMisspelt && part.mode) || model.getDefaultBindingMode());
  bindingFaults.watch(object, setting, binding);
  return binding;
}

/**
 * A model may know a value's type by itself, and writes it as the property shows it. A formatter gets what the service has:
 * it could neither compare "1,500" nor tell yes from "No". Only dates come as such where the property takes them. Nor is 1500
 * a "1,500" within a key or an address.
 */
function ownFormOf(
  part: BindingPart,
  info: BindingInfo,
  targetType: string,
  setting: PropertyInfo | AggregationInfo,
): string {
  const isOperand = part.isOperand || [part, info].some(bindingInfo.worksOnValues);
  if (isOperand && targetType !== "object") return "any";
  const isKey = targetType === "string" && /(^k|K)ey$/.test(setting.name);
  const isPlain = "_isPlain" in setting && setting._isPlain;
  return isKey || isPlain || targetType === "vek.ui.core.URI" ? "plain" : targetType;
}

function createType(object: ManagedObject, setting: string, part: BindingPart): any {
  const type = bindingInfo.createType(part, object.sId);
  const fault = type?._findFault?.(part.constraints, part.formatOptions);
  if (fault) bindingFaults.tell(object, setting, fault);
  return type;
}

function createComposite(
  object: ManagedObject,
  setting: string,
  info: StoredBindingInfo,
  targetType: string,
): PropertyBinding {
  const parts = (info.parts as BindingPart[]).map((part) => createPart(object, setting, part, info, targetType));
  const CompositeBinding = bindingInfo.findClass("vek.ui.model.CompositeBinding");
  const binding: PropertyBinding = new CompositeBinding(parts, info.useRawValues);
  binding.setType(createType(object, setting, info), targetType);
  binding.setBindingMode(
    info.mode ?? (parts.every((part) => part.getBindingMode() === "TwoWay") ? "TwoWay" : "OneWay"),
  );
  return binding;
}

/** A formatter of the app's may throw, or give a promise. */
function readValue(object: ManagedObject, name: string, binding: PropertyBinding): unknown {
  try {
    const value = binding.getExternalValue();
    if (typeof value === "object" && value && settingOf(object, name).type === "string") refuseNameless(value);
    return value;
  } catch (error) {
    throw isException(error, "FormatException") ? error : bindingFaults.locate(error, object, name);
  }
}

/** Users would read "[object Promise]". */
function refuseNameless(value: object): void {
  const text = String(value);
  if (/^\[object \w+\]$/.test(text)) throw new Error(`${text} is no text`);
}

/** What another record has left there must not pass for this one's. */
function showNothing(object: ManagedObject, name: string): void {
  const info = object.mBindingInfos[name];
  if (!info || info.skipPropertyUpdate) return;
  try {
    setFromModel(object, name, info, null);
  } catch {
    // The setter takes nothing at all, and has been told of.
  }
}

function setFromModel(object: ManagedObject, name: string, info: StoredBindingInfo, given: unknown): void {
  if (unfinished.holdBack(object, name, given)) return;
  const setting = settingOf(object, name);
  // Some setters refuse null, and would leave the former record's value.
  const value = given ?? ("getDefaultValue" in setting ? setting.getDefaultValue() : given);
  const before = info.skipModelUpdate;
  info.skipModelUpdate = true;
  try {
    showing.run(object, () => family.call(object, setting._sMutator, value));
  } finally {
    info.skipModelUpdate = before ?? false;
  }
  if (!object.aLimitSettings) return;
  const taken = object.mProperties[name];
  info.isCorrected =
    value !== null && value !== undefined && !heldValues.isSameForUsers(taken, value) && !script.equal(taken, value);
}

function writeToModel(object: ManagedObject, info: StoredBindingInfo, value: unknown): void {
  info.skipPropertyUpdate = true;
  try {
    info.binding.setExternalValue(value, object);
  } finally {
    info.skipPropertyUpdate = false;
  }
}

function isException(error: unknown, name: string): error is Error {
  return error instanceof Error && error.name === name;
}

const isForNobody = (error: Error) =>
  "violatedConstraints" in error &&
  Array.isArray(error.violatedConstraints) &&
  error.violatedConstraints.includes("record");

function describe(element: ManagedObject, property: string, binding: PropertyBinding, newValue: any, oldValue: any) {
  return { element, property, type: binding.getType(), newValue, oldValue };
}

export default propertyBindings;
