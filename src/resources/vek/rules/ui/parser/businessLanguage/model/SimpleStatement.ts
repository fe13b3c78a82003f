/*
 * Joins a left side with an optional operator and right side. With the left side alone it stands
 * for a boolean operand used as a condition by itself. The constructor validates the left side
 * before the accessors are added. validateAmbiguity is a separate step for the caller, who
 * supplies the source text of both sides and the manager that receives the error.
 */
import constants from "../lib/constants";
import type ModelManager from "../services/ModelManager";
import abstractEntities from "./abstractEntities";
import entities from "./entities";
import type OperatorOption from "./OperatorOption";
import SelectionClause from "./SelectionClause";
import type SetOfValues from "./SetOfValues";

const { parseUtilsLib, print, utilsLib } = entities;

const ARGUMENTS = [
  { name: "leftSelectionClause", required: true, type: [SelectionClause], typeName: ["SelectionClause"] },
];

/** A comparison, or an operand that stands alone. */
class SimpleStatement extends abstractEntities.AbstractStatement {
  declare getLeftSelectionClause?: () => SelectionClause;
  declare getSelectionOperator?: () => OperatorOption;
  declare getRightSelectionClause?: () => SelectionClause | SetOfValues;
  readonly valueType = null;

  constructor(record: {
    leftSelectionClause: SelectionClause;
    selectionOperator?: OperatorOption;
    rightSelectionClause?: SelectionClause | SetOfValues;
  }) {
    super();
    parseUtilsLib.validateArgumentsType(record, this.getType(), ARGUMENTS);
    utilsLib.addProperties(this, record, ["leftSelectionClause", "selectionOperator", "rightSelectionClause"]);
  }

  /** In a filter, an attribute that is compared with itself is that of the current item on exactly one side. */
  validateAmbiguity(leftText: string | null, rightText: string | null, manager: ModelManager): void {
    const right = this.getRightSelectionClause?.();
    // Nothing is compared when a text is missing or the right side is a set of values, since a set
    // has no notion of the current item.
    if (!leftText || !rightText || !(right instanceof SelectionClause)) return;
    // Spaces, tabs and line breaks do not count, so "a . b" and "a.b" are the same attribute.
    // Letter case does count.
    if (leftText.replace(/\s/g, "") !== rightText.replace(/\s/g, "")) return;
    const isCurrent = Boolean(right.getIsCurrent?.());
    // Exactly one side marked as current is the valid form and ends the check. If both are marked,
    // the keyword is redundant; if neither is, it is missing. A side without getIsCurrent counts
    // as not current.
    if (isCurrent !== Boolean(this.getLeftSelectionClause?.()?.getIsCurrent?.())) return;
    const key = isCurrent
      ? "error_in_expression_redundant_current_message"
      : "error_in_expression_missing_current_message";
    parseUtilsLib.handleError(key, [], manager);
  }

  getValueType(): null {
    // A comparison has no value type. Because the method exists, pushing this statement to a Model
    // resets the model's valueType to null.
    return this.valueType;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.simpleStatement;
  }

  getString(): string {
    return [
      print`${this.getType()}: \n { \n LeftSelectionClause: ${this.getLeftSelectionClause?.()}`,
      print`, \n SelectionOperator: ${this.getSelectionOperator?.()}`,
      print`, \n RightSelectionClause: ${this.getRightSelectionClause?.()}\n } \n`,
    ].join("");
  }
}

export default SimpleStatement;
