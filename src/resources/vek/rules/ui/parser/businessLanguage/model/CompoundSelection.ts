/*
 * Describes a selection that either ends in a plain selection or wraps another compound selection,
 * so repeated aggregation becomes a chain of nested objects. The constructor validates the two
 * nested parts and then adds accessors for them and for the option. The value type is given by the
 * caller and is not worked out from the nested parts.
 */
import constants from "../lib/constants";
import type AggregationOption from "./AggregationOption";
import abstractEntities from "./abstractEntities";
import type CollectionOperatorOption from "./CollectionOperatorOption";
import entities from "./entities";
import Selection from "./Selection";

const { parseUtilsLib, print, utilsLib } = entities;

/** An attribute, or a collection that may be aggregated or cut, also several times over. */
class CompoundSelection extends abstractEntities.AbstractSelection {
  declare getAggregationOption?: () => AggregationOption | CollectionOperatorOption;
  declare getCompoundSelection?: () => CompoundSelection;
  declare getSelection?: () => Selection;
  private readonly valueType: string | null;

  constructor(record: {
    aggregationOption?: AggregationOption | CollectionOperatorOption;
    compoundSelection?: CompoundSelection;
    selection?: Selection;
    valueType?: string | null;
  }) {
    super();
    parseUtilsLib.validateArgumentsType(record, this.getType(), ARGUMENTS);
    utilsLib.addProperties(this, record, ["aggregationOption", "compoundSelection", "selection"]);
    // Stored apart from the added accessors, so getValueType exists on every instance. A clause
    // that meets this selection first adopts its type, even when that type is null.
    this.valueType = record.valueType ?? null;
  }

  getValueType(): string | null {
    return this.valueType;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.compoundSelection;
  }

  getString(): string {
    return [
      print`${this.getType()}: \n { \n AggregationOption: ${this.getAggregationOption?.()}`,
      print`, \n ValueType: ${this.valueType}, \n CompoundSelection: ${this.getCompoundSelection?.()}`,
      print`, \n Selection: ${this.getSelection?.()}\n } \n`,
    ].join("");
  }
}

/**
 * Declared below the class because it refers to the class itself, which cannot be read before its
 * declaration has run. The constructor needs this list only when an instance is made.
 */
const ARGUMENTS = [
  { name: "compoundSelection", required: false, type: [CompoundSelection], typeName: ["CompoundSelection"] },
  { name: "selection", required: false, type: [Selection], typeName: ["Selection"] },
];

export default CompoundSelection;
