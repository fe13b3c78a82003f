/*
 * Groups a selection, a comparison option and a value to filter by. All three are optional and
 * typed as unknown, so a caller must narrow what an accessor returns before using it.
 */
import abstractEntities from "./abstractEntities";
import entities from "./entities";

const { build, parseUtilsLib, print, utilsLib } = entities;

const ARGUMENTS = [
  { name: "selection", required: false, type: [abstractEntities.AbstractValue], typeName: ["FilterSelectionValue"] },
];

/** One comparison as a filter. The grammar's own filters are models. */
class SimpleStatementFilter {
  declare getSelection?: () => unknown;
  declare getComparisonOption?: () => unknown;
  declare getFilterByValue?: () => unknown;

  constructor(record: { selection?: unknown; comparisonOption?: unknown; filterByValue?: unknown }) {
    // Both steps share one build: if validation throws, the error is logged and the accessors are
    // not added. The object then still exists, and getString prints its three parts as "null".
    build(() => {
      parseUtilsLib.validateArgumentsType(record, this.getType(), ARGUMENTS);
      utilsLib.addProperties(this, record, ["selection", "comparisonOption", "filterByValue"]);
    });
  }

  getType(): string {
    return "SimpleStatementFilter";
  }

  getString(): string {
    return [
      print`${this.getType()}: \n { \n Selection: ${this.getSelection?.()}`,
      print`, \n CompOption: ${this.getComparisonOption?.()}, \n FilterByValue: ${this.getFilterByValue?.()}\n } \n`,
    ].join("");
  }
}

export default SimpleStatementFilter;
