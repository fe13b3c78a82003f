/*
 * Bundles an operator, a quantity and an ordering attribute, and each of them may be left out.
 * Nothing is validated here, and the accessors are declared optional, so callers use them with
 * "?.()".
 */
import constants from "../lib/constants";
import entities from "./entities";
import type NavigationPredicateDetails from "./NavigationPredicateDetails";
import type OperatorOption from "./OperatorOption";
import type SimpleSelection from "./SimpleSelection";

const { print, utilsLib } = entities;

/** How a collection is ordered and cut to its first items. */
class CollectionOperatorOption {
  declare getOperator?: () => OperatorOption;
  declare getQuantity?: () => SimpleSelection;
  declare getOrderBy?: () => NavigationPredicateDetails;

  constructor(record: { operator?: OperatorOption; quantity?: SimpleSelection; orderBy?: NavigationPredicateDetails }) {
    utilsLib.addProperties(this, record, ["operator", "quantity", "orderBy"]);
  }

  getType(): string {
    return constants.lib.objectNamesEnum.collectionOperatorOption;
  }

  getString(): string {
    // A part without an accessor yields undefined here, which print turns into "null", so an
    // incomplete option can still be logged.
    return [
      print`${this.getType()}: \n { \n Operator: ${this.getOperator?.()}`,
      print`,\n Quantity: ${this.getQuantity?.()},\n OrderBy: ${this.getOrderBy?.()}\n} \n`,
    ].join("");
  }
}

export default CollectionOperatorOption;
