import type { ResponseCollectorOutput } from "../parser/infrastructure/messageHandling/lib/responseCollector";

/** Besides these, each wrong cell has its message under its key. */
export interface ValidationStatus {
  /** About the rule's result as a whole. */
  genericError?: string[];
  errorInColumnHeader?: boolean;
  [cell: string]: string[] | boolean | string | undefined;
}

const validationStatus = {
  keyOf: (rowId: unknown, colId: unknown): string => `RowId=${rowId},ColId=${colId}`,

  /** Sorts the messages of a rule's validation by their places. */
  of(result?: Partial<ResponseCollectorOutput> | null, genericErrors: string[] = []): ValidationStatus {
    const status: ValidationStatus = {};
    for (const { additionalInfo: place, description } of result?.details?.flatMap((it) => it.messages ?? []) ?? []) {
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
