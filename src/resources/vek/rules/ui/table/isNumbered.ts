import type { Values } from "vek/ui/model/types";

/** Whether a record's key has the number of a row or column, which another one can get. */
export default function isNumbered({ RuleId, ColId, Id }: Values): boolean {
  return RuleId !== undefined && (ColId !== undefined || Id !== undefined);
}
