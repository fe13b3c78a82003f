import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import log from "vek.util.log";
import NavError from "./NavError";

export interface Range {
  /** "I" includes, "E" excludes. */
  Sign: string;
  Option: string;
  Low: string;
  /** A text for the option "BT" only. */
  High: string | null;
}

export interface SelectionVariantRecord {
  Version?: { Major: string; Minor: string; Patch: string };
  SelectionVariantID?: string;
  ParameterContextUrl?: string;
  FilterContextUrl?: string;
  Text?: string;
  ODataFilterExpression?: string;
  Parameters?: { PropertyName: string; PropertyValue: string }[];
  SelectOptions?: { PropertyName: string; Ranges?: Range[] }[];
}

interface SelectionVariant extends Declared<typeof SelectionVariant> {
  _sId: string;
  _sText?: string;
  _sParameterContextUrl?: string;
  _sFilterContextUrl?: string;
  // Records without a prototype: any text can be a name, and whole numbers come first, as the format has it.
  _mParameters: Record<string, string>;
  _mSelectOptions: Record<string, Range[]>;
}

const OPTIONS = ["EQ", "NE", "LE", "GE", "LT", "GT", "BT", "CP"];

/** A user's selection as apps exchange it: parameters with one value each, and select options with ranges. */
const SelectionVariant = defineClass("vek.ui.generic.app.navigation.service.SelectionVariant").extends(
  BaseObject,
  {},
  {
    constructor: function (this: SelectionVariant, source?: string | SelectionVariantRecord) {
      BaseObject.call(this);
      this._sId = "";
      this._mParameters = Object.create(null);
      this._mSelectOptions = Object.create(null);
      if (source !== undefined) read(this, typeof source === "string" ? JSON.parse(source) : source);
    },

    getID(): string {
      return this._sId;
    },

    setID(id: string): void {
      this._sId = id;
    },

    getText(): string | undefined {
      return this._sText;
    },

    setText(text: string): void {
      checkTexts([text]);
      this._sText = text;
    },

    getParameterContextUrl(): string | undefined {
      return this._sParameterContextUrl;
    },

    setParameterContextUrl(url: string): void {
      checkTexts([url]);
      this._sParameterContextUrl = url;
    },

    getFilterContextUrl(): string | undefined {
      return this._sFilterContextUrl;
    },

    setFilterContextUrl(url: string): void {
      checkTexts([url]);
      this._sFilterContextUrl = url;
    },

    addParameter(name: string, value: string): SelectionVariant {
      checkTexts([name, value]);
      checkNames([name], "PARAMETER_WITHOUT_NAME");
      if (name in this._mSelectOptions) fail("PARAMETER_SELOPT_COLLISION");
      this._mParameters[name] = value;
      return this;
    },

    removeParameter(name: string): SelectionVariant {
      checkNames([name], "PARAMETER_WITHOUT_NAME");
      delete this._mParameters[name];
      return this;
    },

    renameParameter(oldName: string, newName: string): SelectionVariant {
      checkNames([oldName, newName], "PARAMETER_WITHOUT_NAME");
      rename(this._mParameters, this._mSelectOptions, oldName, newName, "PARAMETER_COLLISION");
      return this;
    },

    getParameter(name: string): string | undefined {
      checkTexts([name]);
      return this._mParameters[name];
    },

    getParameterNames(): string[] {
      return Object.keys(this._mParameters);
    },

    /** A range that the select option already has is not added again. */
    addSelectOption(name: string, sign: string, option: string, low: string, high?: string | null): SelectionVariant {
      checkNames([name], "INVALID_PROPERTY_NAME");
      checkTexts([sign, option, low]);
      const [Sign, Option] = [sign.toUpperCase(), option.toUpperCase()];
      if (Option === "BT") checkTexts([high]);
      if (Sign !== "I" && Sign !== "E") fail("INVALID_SIGN");
      if (!OPTIONS.includes(Option)) fail("INVALID_OPTION");
      if (name in this._mParameters) fail("PARAMETER_SELOPT_COLLISION");
      if (Option !== "BT" && (high ?? "") !== "") fail("HIGH_PROVIDED_THOUGH_NOT_ALLOWED");

      const High = Option === "BT" ? (high as string) : null;
      this._mSelectOptions[name] ??= [];
      const ranges = this._mSelectOptions[name];
      const isSame = (held: Range) =>
        held.Low === low && held.High === High && held.Sign === Sign && held.Option === Option;
      if (!ranges.some(isSame)) ranges.push({ Sign, Option, Low: low, High });
      return this;
    },

    massAddSelectOption(name: string, ranges: (Omit<Range, "High"> & Partial<Range>)[]): SelectionVariant {
      for (const range of records(ranges)) this.addSelectOption(name, range.Sign, range.Option, range.Low, range.High);
      return this;
    },

    removeSelectOption(name: string): SelectionVariant {
      checkNames([name], "SELOPT_WITHOUT_NAME", "SELOPT_WRONG_TYPE");
      delete this._mSelectOptions[name];
      return this;
    },

    renameSelectOption(oldName: string, newName: string): SelectionVariant {
      checkNames([oldName, newName], "SELOPT_WITHOUT_NAME", "SELOPT_WRONG_TYPE");
      rename(this._mSelectOptions, this._mParameters, oldName, newName, "SELOPT_COLLISION");
      return this;
    },

    /** A copy of the ranges. */
    getSelectOption(name: string): Range[] | undefined {
      checkNames([name], "INVALID_PROPERTY_NAME");
      return structuredClone(this._mSelectOptions[name]);
    },

    getSelectOptionsPropertyNames(): string[] {
      return Object.keys(this._mSelectOptions);
    },

    getPropertyNames(): string[] {
      return [...this.getParameterNames(), ...this.getSelectOptionsPropertyNames()];
    },

    /** The ranges of a select option, or a parameter as one range. */
    getValue(name: string): Range[] | undefined {
      const ranges = this.getSelectOption(name);
      if (ranges || !(name in this._mParameters)) return ranges;
      return [{ Sign: "I", Option: "EQ", Low: this._mParameters[name], High: null }];
    },

    isEmpty(): boolean {
      return this.getPropertyNames().length === 0;
    },

    toJSONObject(): SelectionVariantRecord {
      return {
        Version: { Major: "1", Minor: "0", Patch: "0" },
        SelectionVariantID: this._sId,
        ...(this._sParameterContextUrl && { ParameterContextUrl: this._sParameterContextUrl }),
        ...(this._sFilterContextUrl && { FilterContextUrl: this._sFilterContextUrl }),
        Text: this._sText || `Selection Variant with ID ${this._sId}`,
        ODataFilterExpression: "",
        Parameters: Object.entries(this._mParameters).map(([PropertyName, PropertyValue]) => ({
          PropertyName,
          PropertyValue,
        })),
        SelectOptions: Object.entries(this._mSelectOptions).map(([PropertyName, ranges]) => ({
          PropertyName,
          Ranges: structuredClone(ranges),
        })),
      };
    },

    toJSONString(): string {
      return JSON.stringify(this.toJSONObject());
    },
  },
);

function read(variant: SelectionVariant, record: SelectionVariantRecord): void {
  checkRecord(record);
  if (record.SelectionVariantID === undefined) log.warning("SelectionVariantID is not defined");
  else variant.setID(record.SelectionVariantID);
  if (record.ParameterContextUrl) variant.setParameterContextUrl(record.ParameterContextUrl);
  if (record.FilterContextUrl) variant.setFilterContextUrl(record.FilterContextUrl);
  if (record.Text !== undefined) variant.setText(record.Text);

  for (const entry of records(record.Parameters || [])) variant.addParameter(entry.PropertyName, entry.PropertyValue);
  for (const { PropertyName, Ranges } of records(record.SelectOptions || [])) {
    if (!Ranges) log.warning("Select Option object does not contain a Ranges entry; ignoring entry");
    else if (Array.isArray(Ranges)) variant.massAddSelectOption(PropertyName, Ranges);
    else fail("SELECT_OPTION_RANGES_NOT_ARRAY");
  }
}

function rename<Value>(own: Record<string, Value>, others: object, from: string, to: string, collision: string): void {
  if (!(from in own)) return;
  if (to in others) fail("PARAMETER_SELOPT_COLLISION");
  if (to in own) fail(collision);
  own[to] = own[from];
  delete own[from];
}

/** The entries of a list, each checked when its turn comes. */
function* records<One>(list: One[]): Generator<One> {
  if (!Array.isArray(list)) fail("INVALID_INPUT_TYPE");
  for (const entry of list) {
    checkRecord(entry);
    yield entry;
  }
}

function checkRecord(value: unknown): void {
  if (typeof value !== "object" || value === null) fail("INVALID_INPUT_TYPE");
}

function checkNames(names: unknown[], whenEmpty: string, whenNoText?: string): void {
  checkTexts(names, whenNoText);
  if (names.includes("")) fail(whenEmpty);
}

function checkTexts(values: unknown[], code = "INVALID_INPUT_TYPE"): void {
  if (values.some((value) => typeof value !== "string")) fail(code);
}

function fail(code: string): never {
  throw new NavError(`SelectionVariant.${code}`);
}

declare global {
  interface VekTypes {
    "vek.ui.generic.app.navigation.service.SelectionVariant": SelectionVariant;
  }
}

export default SelectionVariant;
