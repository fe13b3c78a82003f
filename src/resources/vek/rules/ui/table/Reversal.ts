import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

/** What takes a change of rows or columns back. */
export default interface Reversal {
  /** Says what has been changed. */
  readonly text: string;
  /** The first row that it concerns, counted from 1. */
  readonly row: number;
  /** It only edits cells, which waits to be saved like all edits. */
  readonly isEdit?: boolean;
  /** Called when others have changed the table. @returns Whether there is still something to take back. */
  follow(moves: Moves): boolean;
  /** Calls `create` and `remove` of the session. @returns What takes this back in turn. */
  apply(session: RuleSession): Reversal | undefined;
}
