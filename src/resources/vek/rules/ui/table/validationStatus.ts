import type { ResponseCollectorOutput } from "../parser/infrastructure/messageHandling/lib/responseCollector";
import Utils from "../Utils";

/** Besides these, each wrong cell has its message under its key. */
export interface ValidationStatus {
  /** About the rule's result as a whole. */
  genericError?: string[];
  errorInColumnHeader?: boolean;
  [cell: string]: string[] | boolean | string | undefined;
}

const CELL = /^RowId=(\d+),ColId=(\d+)$/;

const validationStatus = {
  keyOf: (rowId: unknown, colId: unknown): string => `RowId=${rowId},ColId=${colId}`,

  /** The numbers of row and column of each wrong cell, in the order of reading. */
  wrongCells(status: ValidationStatus): [rowId: number, colId: number][] {
    const cells = Object.keys(status).flatMap((key): [number, number][] => {
      const [, rowId, colId] = (status[key] && CELL.exec(key)) || [];
      return rowId ? [[Number(rowId), Number(colId)]] : [];
    });
    return cells.sort((a, b) => a[0] - b[0] || a[1] - b[1]);
  },

  /** Takes the state of some rows from a second record. */
  withRows(status: ValidationStatus, rowIds: number[], ofRows: ValidationStatus): ValidationStatus {
    const isOfRows = ([key]: [string, unknown]) => rowIds.includes(Number(CELL.exec(key)?.[1]));
    const others = Object.entries(status).filter((entry) => !isOfRows(entry));
    return Object.fromEntries([...others, ...Object.entries(ofRows).filter(isOfRows)]);
  },

  /** Sorts the messages of a rule's validation by their places. */
  of(result?: Partial<ResponseCollectorOutput> | null, genericErrors: string[] = []): ValidationStatus {
    const status: ValidationStatus = {};
    for (const { additionalInfo: place, description: escaped } of result?.details?.flatMap((it) => it.messages ?? []) ??
      []) {
      const description = Utils.parseUTFToString(escaped);
      if (place?.type === "cell") status[validationStatus.keyOf(place.rowId, place.colId)] = description;
      if (place?.type === "column") status.errorInColumnHeader = true;
      if (place?.type !== "ruleResult") continue;
      genericErrors.push(description);
      status.genericError = genericErrors;
    }
    return status;
  },
};

export default validationStatus;
