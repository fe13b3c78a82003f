/*
 * Represents one operand written directly in a condition: a text value, an amount with a unit, or
 * a parameter. The constructor normalises the record once into entries, and the getters read from
 * there, turning missing parts into null or false. An unknown value type raises a warning but does
 * not stop the object from being built.
 */
import constants from "../lib/constants";
import abstractEntities from "./abstractEntities";
import entities from "./entities";

const { parseUtilsLib, print, utilsLib } = entities;

const { SIMPLE_SELECTION_VALUE_TYPE: valueTypes, objectNamesEnum } = constants.lib;

/** An amount and its unit. */
interface CompoundValue {
  value: string;
  constant: string;
  isParameter: boolean;
}

interface Entries {
  /** The text of a literal, the database form of a date, or the name of a parameter. */
  value?: string | null;
  compoundValue?: CompoundValue | null;
  originalValue?: string | null;
  valueType: string;
  isParameter?: boolean;
  isCompound?: boolean;
  /** Place of its first token. */
  index?: number;
}

/** A literal or a parameter. */
class SimpleSelection extends abstractEntities.AbstractSelection {
  private readonly entries: Entries;

  constructor(record: Entries) {
    super();
    const { isCompound, isParameter, valueType } = record;
    // A compound keeps its content in compoundValue alone. For { isCompound: true, compoundValue:
    // { value: "3", constant: "days", isParameter: false } }, getValue() gives null and
    // getCompoundValue() gives the pair.
    const text = isCompound ? null : (record.value ?? null);
    // Parameter names are converted to their fixed form; literals stay as they are. The type test
    // skips a null text, as a compound has.
    const value = isParameter && typeof text === "string" ? utilsLib.getFixedParamName(text) : text;
    // Copies the record, so the caller's object is not altered. Without an original text the
    // normalised value stands in: the literal "5" gives "5" for both getters.
    this.entries = { ...record, value, originalValue: record.originalValue ?? value };
    if (!valueTypes.getByValue("string", valueType)) {
      const known = valueTypes.getStringByField("string");
      parseUtilsLib.handleWarning(`${this.getType()}:  valueType input arg must be ${known}`);
    }
  }

  getValue(): string | null {
    return this.entries.value ?? null;
  }

  getCompoundValue(): CompoundValue | null {
    // Gives null unless the selection is marked as compound, even if the record carried a
    // compoundValue.
    return (this.entries.isCompound && this.entries.compoundValue) || null;
  }

  getOriginalValue(): string | null {
    return this.entries.originalValue ?? null;
  }

  getValueType(): string {
    return this.entries.valueType;
  }

  getIsParameter(): boolean {
    return this.entries.isParameter ?? false;
  }

  getIsCompound(): boolean {
    return this.entries.isCompound ?? false;
  }

  getIndex(): number | null {
    // Uses "??" so that 0, the index of a first token, is kept and does not turn into null.
    return this.entries.index ?? null;
  }

  getType(): string {
    return objectNamesEnum.simpleSelection;
  }

  getString(): string {
    const amount = this.getCompoundValue();
    const compound = amount && print`{ \n Value: ${amount.value},\n Constant: ${amount.constant}\n }`;
    return [
      print`${this.getType()}: \n { \n Value: ${this.getValue()},  \n CompoundValue: ${compound}`,
      print`, \n OriginalValue: ${this.getOriginalValue()},  \n ValueType: ${this.getValueType()}`,
      print`, \n IsParameter: ${this.getIsParameter()}, \n isCompound: ${this.getIsCompound()}`,
      print`, \n index: ${this.getIndex()}\n } \n`,
    ].join("");
  }
}

export default SimpleSelection;
