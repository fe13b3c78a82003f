import type DecisionTable from "../DecisionTable";
import cellOf from "./cellOf";
import columnEntry from "./columnEntry";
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
  for (const [down, texts] of block.entries()) {
    const rowKey: string | undefined = rowKeys[row - 1 + down];
    const added: RowTexts = {};
    for (const [along, given] of texts.entries()) {
      const head = columns[column - 1 + along];
      const key = head && rowKey && cellOf(model, rowKey, head.Id);
      if (!head) outcome.isCut ||= given !== "";
      if (!head || (rowKey && !key)) continue;
      const entry = columnEntry.adapt(table, head, given);
      if (!key) {
        added[head.Id] = entry;
        continue;
      }
      const former: string = model.getProperty(`/${key}/Content`) ?? "";
      model.setProperty(`/${key}/Content`, entry);
      outcome.cells.push({ row: row + down, column: head.Id, former, entry });
    }
    if (!rowKey && Object.values(added).some(Boolean)) outcome.surplus.push(added);
  }
  return outcome;
}
