/*
 * Pairs an aggregation operator with an optional list of grouping attributes. The constructor
 * validates the operator and then has the accessors added to the object, with null as the default
 * for both, which is why they are declared as present and are called without a check.
 */
import constants from "../lib/constants";
import entities from "./entities";
import type NavigationPredicateDetails from "./NavigationPredicateDetails";
import OperatorOption from "./OperatorOption";

const { parseUtilsLib, print, utilsLib } = entities;

const ARGUMENTS = [
  { name: "aggregationOperator", required: true, type: [OperatorOption], typeName: ["OperatorOption"] },
];

/** What is made of a collection, perhaps for each of its groups. */
class AggregationOption {
  declare getAggregationOperator: () => OperatorOption | null;
  declare getGroupByArray: () => NavigationPredicateDetails[] | null;

  constructor(record: { aggregationOperator: OperatorOption; groupByArray?: NavigationPredicateDetails[] }) {
    parseUtilsLib.validateArgumentsType(record, this.getType(), ARGUMENTS);
    utilsLib.addProperties(this, record, ["aggregationOperator", "groupByArray"], [null, null]);
  }

  /** A sum or an average is no value of the attribute's list. */
  isNoneValuelistAggOperator(): boolean {
    // Where the operator or its getValue is missing, this is undefined and the answer is false.
    // "sum" gives true, while "count" gives false.
    const operator = this.getAggregationOperator()?.getValue?.();
    return operator === "sum" || operator === "avg";
  }

  getType(): string {
    return constants.lib.objectNamesEnum.aggregationOption;
  }

  getString(): string {
    return [
      print`${this.getType()}: \n { \n AggregationOperator: ${this.getAggregationOperator()}`,
      print`,\n GroupByArray: ${this.getGroupByArray()}\n} \n`,
    ].join("");
  }
}

export default AggregationOption;
