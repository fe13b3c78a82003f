import type { Values } from "vek/ui/model/types";
import getText from "../getText";
import Band from "./Band";
import newRecords from "./newRecords";
import type RuleSession from "./RuleSession";

interface Row {
  Id: number;
  contents: Record<number, string>;
}

/** The rows that were deleted last, and the band that offers to put them back. */
export default class DeletedRows {
  readonly band = new Band({ isError: false, action: getText("undo"), press: () => this.restore() });
  private session?: RuleSession;
  private rows: Row[] = [];

  /** @param onRestored Gets the index of the first row that is back. */
  constructor(private readonly onRestored: (index: number) => void) {}

  /** Called while they are still there. */
  note(session: RuleSession, keys: string[]): void {
    const read = (path: string) => session.model.getProperty(`/${path}`);
    this.session = session;
    this.rows = keys.map((key) => {
      const cells: Values[] = read(`${key}/Cells`).map(read);
      return { Id: read(key).Id, contents: Object.fromEntries(cells.map(({ ColId, Content }) => [ColId, Content])) };
    });
  }

  offer(): void {
    this.band.setText(this.rows.length ? getText("rowsDeleted", [this.rows.length]) : "");
  }

  /** Once other rows or columns have come or gone, their numbers say little. */
  forget(): void {
    this.rows = [];
    this.offer();
  }

  /** In their order, so that each finds those before it back in place. If this fails, it stays on offer. */
  private async restore(): Promise<void> {
    const { session, rows } = this;
    const isMade = await session?.change(() => {
      const columnIds = session.columns.map(({ Id }) => Id);
      for (const { Id, contents } of rows) newRecords.createRow(session, Id, columnIds, contents);
    });
    if (!isMade) return;
    this.forget();
    this.onRestored(rows[0].Id - 1);
  }
}
