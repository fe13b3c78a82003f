import getText from "../getText";
import DeletedRows from "./DeletedRows";
import type Reversal from "./Reversal";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

/** Takes a new row away again. */
export default class InsertedRow implements Reversal {
  readonly text = getText("rowInserted");

  constructor(public row: number) {}

  follow({ row }: Moves): boolean {
    this.row = row(this.row);
    return this.row > 0;
  }

  /** What has been written in it by now must not be lost. */
  apply(session: RuleSession): Reversal | undefined {
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    const deleted = DeletedRows.remove(session, [keys[this.row - 1]]);
    return deleted.isBlank ? undefined : deleted;
  }
}
