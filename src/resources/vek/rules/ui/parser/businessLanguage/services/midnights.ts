import ComplexStatement from "../model/ComplexStatement";
import CompoundSelection from "../model/CompoundSelection";
import type { Entity } from "../model/entities";
import Model from "../model/Model";
import SelectionClause from "../model/SelectionClause";
import SetOfValues from "../model/SetOfValues";
import SimpleSelection from "../model/SimpleSelection";
import SimpleStatement from "../model/SimpleStatement";

type Part = Entity | null | undefined;

/** By the side that the moment stands on: these mean the same, whether a day counts whole or by its beginning. */
const CLEAR = { left: ["<", ">="], right: [">", "<="] };

const NAMED_DAY = /^(?:today|tomorrow|yesterday)$/i;

const midnights = {
  /** As in "changed <= '31.12.2026'": a day stands for its midnight, so what happened later on that day is left out. */
  areMisread(part: Part): boolean {
    return (part instanceof SimpleStatement && isMisread(part)) || partsOf(part).some(midnights.areMisread);
  },
};

function isMisread(statement: SimpleStatement): boolean {
  const [left, right] = [statement.getLeftSelectionClause?.(), statement.getRightSelectionClause?.()];
  const operator = statement.getSelectionOperator?.().getValue?.() ?? "";
  const types = [left, ...(right instanceof SetOfValues ? right.valuesArray : [right])].map(typeOf);
  if (!types.includes("Timestamp") || !types.includes("Date")) return false;
  return !CLEAR[types[0] === "Timestamp" ? "left" : "right"].includes(operator);
}

/** Behind a date, "today" is read as a moment. */
function typeOf(part: Part): string | null | undefined {
  const [first] = part instanceof SelectionClause ? part.selectionsArray : [];
  const isNamedDay = first instanceof SimpleSelection && NAMED_DAY.test(first.getOriginalValue() ?? "");
  return isNamedDay ? "Date" : part?.getValueType?.();
}

function partsOf(part: Part): Part[] {
  if (part instanceof Model) return part.statementsArray;
  if (part instanceof ComplexStatement) return [part.getModel()];
  if (part instanceof SimpleStatement) return [part.getLeftSelectionClause?.(), part.getRightSelectionClause?.()];
  if (part instanceof SelectionClause) return part.selectionsArray;
  if (part instanceof SetOfValues) return part.valuesArray;
  if (part instanceof CompoundSelection)
    return [part.getCompoundSelection?.(), part.getSelection?.().getFilterClause?.()];
  return [];
}

export default midnights;
