import constants from "../lib/constants";
import ComplexStatement from "../model/ComplexStatement";
import type { Entity } from "../model/entities";
import Model from "../model/Model";

const { and, booleanEquality } = constants.lib.complexCategoryEnum;

/** Where the parts of a condition may belong together otherwise than its writer thinks. */
const grouping = {
  /** "and" or "or" stands outside brackets. What follows such a text may belong to its last part alone. */
  isOpen(condition: Entity | null | undefined): boolean {
    if (!(condition instanceof Model)) return isOf(and, condition);
    const [first, ...others] = condition.statementsArray;
    return others.length > 0 || grouping.isOpen(first);
  },

  /** As in "a and (b or c) = false", which denies all of it, and not the brackets alone. */
  comparesAll(condition: Entity | null | undefined): boolean {
    if (condition instanceof Model) return condition.statementsArray.some(grouping.comparesAll);
    if (!(condition instanceof ComplexStatement)) return false;
    const inner = condition.getModel();
    return isOf(booleanEquality, condition) ? grouping.isOpen(inner.statementsArray[0]) : grouping.comparesAll(inner);
  },
};

const isOf = (category: string, statement?: Entity | null) =>
  statement instanceof ComplexStatement && statement.getCategory() === category;

export default grouping;
