/*
 * Builds up one side of a comparison piece by piece and settles its value type on the way. Parts
 * arrive through push, which flattens lists and hands single parts to validateAndAdd. Separate
 * calls record whether the side belongs to the current item and warn about operators that do not
 * suit a value list.
 */
import constants from "../lib/constants";
import parseModel from "../lib/parseModel";
import abstractEntities from "./abstractEntities";
import entities, { type Entity } from "./entities";

const { isPushable, parseUtilsLib, print } = entities;

const parseModelLib = new parseModel.lib.parseModelLib();

/** One side of a statement: operands and the operators between them, in the order written. */
class SelectionClause {
  readonly selectionsArray: Entity[] = [];
  declare getIsCurrent?: () => boolean;
  /** That of the first simple or compound selection. */
  declare getValueType?: () => string | null;
  declare lastOpIndex?: number;
  declare lastOpError?: boolean;

  push(parts: Entity | Entity[] | null | undefined): void {
    if (!isPushable(this, parts)) return;
    // Nested lists end up flat: [a, [plus, b]] adds a, plus, b. A null inside a list is skipped
    // with a warning, just like a null passed directly.
    if (Array.isArray(parts)) for (const part of parts) this.push(part);
    else this.validateAndAdd(parts);
  }

  validateAndAdd(part: Entity): void {
    if (part instanceof abstractEntities.AbstractSelection) this.validateType(part);
    this.selectionsArray.push(part);
  }

  validateType(part: Entity): void {
    // The presence of the accessor marks the type as settled, so later selections do not change
    // it, even if the first one returned null.
    if (!part.getValueType || this.getValueType) return;
    const valueType = part.getValueType();
    this.getValueType = () => valueType;
  }

  addCurrentProperty(isCurrent: boolean | null | undefined): void {
    this.getIsCurrent = () => isCurrent ?? false;
  }

  validateValueListAfterOp(token: { start: number }, operator: string): void {
    // Remembered on the clause, so a later call of validateValueListForOp without a token still
    // points at the last operator.
    this.lastOpIndex = token.start;
    this.validateValueListForOp(operator);
  }

  /** Nothing can be calculated with the values of a list. A clause tells this once. */
  validateValueListForOp(operator: string): void {
    const manager = parseModelLib.getModelManger();
    const attribute = manager.getValueListAttribute();
    if (!attribute || this.lastOpError) return;
    // Set before the warning is raised; it is null if no operator position was recorded.
    manager.parseResult.cursorPosition = this.lastOpIndex ?? null;
    parseUtilsLib.handleWarning("error_in_expression_invalid_op_for_value_list_message", [operator, attribute.navPath]);
    this.lastOpError = true;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.selectionClause;
  }

  getString(): string {
    const isCurrent = this.getIsCurrent?.();
    return print`${this.getType()}: \n { \n  isCurrent: ${isCurrent}, \n selectionsArray: ${this.selectionsArray}} \n`;
  }
}

export default SelectionClause;
