/*
 * Writes a block of copied texts straight into the model, beginning at a given row and column.
 * Each text is adapted to its column first, and the former content is returned beside the new, so
 * that callers can record it for undo. Rows past the table's end are only collected, by column id;
 * validating is left to the callers.
 */
import type DecisionTable from "../DecisionTable";
import cellOf from "./cellOf";
import columnEntry from "./columnEntry";
import localEntry from "./localEntry";
import type { Cell } from "./PastedCells";
import type RuleSession from "./RuleSession";
import type { RowTexts } from "./SurplusRows";

interface Outcome {
  cells: Cell[];
  /** Those that the table has no rows for. */
  surplus: RowTexts[];
  /** Whether some were copied that the table has no column for. */
  isCut: boolean;
}

/** Writes copied texts into cells. @param row Of the first, as is `column`. Both count from 1. */
export default function fillCells(table: DecisionTable, row: number, column: number, block: string[][]): Outcome {
  const { columns, model, rowKeys } = table._oSession as RuleSession;
  const outcome: Outcome = { cells: [], surplus: [], isCut: false };
  const isOfNumbers = (block[0] ?? []).map((_, along) => {
    const head = columns[column - 1 + along];
    return !!head && columnEntry.takesNumber(table, head);
  });
  // One sign is sought across all number columns: with "12,50" present it is the comma, so "1.250"
  // becomes "1250" and "12,50" becomes "12.5".
  const decimalSign = localEntry.findDecimalSign(
    block.flatMap((texts) => texts.filter((_, along) => isOfNumbers[along])),
  );
  for (const [down, texts] of block.entries()) {
    const rowKey: string | undefined = rowKeys[row - 1 + down];
    const added: RowTexts = {};
    for (const [along, given] of texts.entries()) {
      const head = columns[column - 1 + along];
      const key = head && rowKey && cellOf(model, rowKey, head.Id);
      if (!head) outcome.isCut ||= given !== "";
      // A present row that lacks this cell is skipped; its text is neither written nor surplus.
      if (!head || (rowKey && !key)) continue;
      const text = decimalSign && isOfNumbers[along] ? localEntry.withPoint(given, decimalSign) : given;
      const entry = columnEntry.adapt(table, head, text);
      if (!key) {
        added[head.Id] = entry;
        continue;
      }
      // Must be read before the write below replaces it.
      const former: string = model.getProperty(`/${key}/Content`) ?? "";
      model.setProperty(`/${key}/Content`, entry);
      outcome.cells.push({ row: row + down, column: head.Id, former, entry });
    }
    // Rows with nothing but empty texts are dropped.
    if (!rowKey && Object.values(added).some(Boolean)) outcome.surplus.push(added);
  }
  return outcome;
}
