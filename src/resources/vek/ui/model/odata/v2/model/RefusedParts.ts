import type { RequestError } from "../../client/records";
import speaksOfValues from "../../messages/speaksOfValues";
import is from "../../sync/is";
import type { Change } from "../../sync/types";
import Helper from "./Helper";

/** The value is wrong, and will be so the next time. For other reasons it may be taken by then. */
const FINAL = [400, 422];

/**
 * For saves that nobody has pressed for. A service refuses a change set as a whole, though most of it may be sound: so that is
 * tried again in ever smaller parts. What has been refused by itself stays in its field, marked, until it is changed or the
 * user presses for a save.
 */
export default class RefusedParts extends Helper {
  /** What was refused by itself. Such saves leave it where it is. */
  readonly kept = new WeakSet<Change>();

  /** @returns What to try next of what has failed, each part by itself. */
  divide(failed: readonly Change[]): Change[][] {
    const refused = failed.filter((change) => is.open(change) && is.ofRecord(change) && isWrong(change));
    return [...new Set(refused.map(({ key }) => key))].flatMap((key) => {
      const own = refused.filter((change) => change.key === key);
      const isAlone = failed.every((change) => own.includes(change) || change.failure !== own[0].failure);
      if (own.some(is.creation)) return isAlone ? [] : [own];
      if (own.length === 1 && isAlone) {
        this.helpers.refusedEntries.mark(own[0]);
        if (FINAL.includes(Number(errorOf(own[0]).statusCode))) this.kept.add(own[0]);
        return [];
      }
      const blamed = own.filter(({ path }) => this.helpers.refusedEntries.reasonAt(`/${key}/${path}`));
      const singles = blamed.length || !isAlone ? blamed : own;
      const rest = own.filter((change) => !singles.includes(change));
      return [rest, ...singles.map((change) => [change])].filter(({ length }) => length);
    });
  }
}

const errorOf = ({ failure }: Change) => (failure?.error ?? {}) as RequestError;

/** Many services answer a wrong value as they do a fault of their own. */
function isWrong(change: Change): boolean {
  const { isOfBatch, statusCode } = errorOf(change);
  return !!Number(statusCode) && !isOfBatch && speaksOfValues(statusCode);
}
