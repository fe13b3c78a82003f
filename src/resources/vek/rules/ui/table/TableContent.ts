import type { Values } from "vek/ui/model/types";
import diff from "vek/ui/util/diff";

/** What the service holds of a table. Rows and columns have no names, only their content tells them apart. */
export default class TableContent {
  constructor(
    /** For each column what its header says. */
    private readonly headers: string[],
    private readonly rows: string[][],
  ) {}

  /** @param columns With their conditions and results. */
  static of(columns: Values[], rows: Values[][]): TableContent {
    const headerOf = ({ Type, Condition, Result }: Values) =>
      [Type, Condition?.Expression, Condition?.FixedOperator, Result?.DataObjectAttributeName].join("\n");
    return new TableContent(
      columns.map(headerOf),
      rows.map((cells) => cells.map(({ Content }) => Content ?? "")),
    );
  }

  equals(other: TableContent): boolean {
    return JSON.stringify([this.headers, this.rows]) === JSON.stringify([other.headers, other.rows]);
  }

  /** Whether a row or column has another number in a later state, or is gone. */
  hasMoved(later: TableContent): boolean {
    const { row, column } = this.follow(later);
    const isElsewhere = (numberIn: (number: number) => number) => (_: unknown, at: number) =>
      numberIn(at + 1) !== at + 1;
    return this.rows.some(isElsewhere(row)) || this.headers.some(isElsewhere(column));
  }

  /** Finds rows and columns again in a later state. Numbers count from 1; 0 stands for those that are gone. */
  follow(later: TableContent): { row(number: number): number; column(number: number): number } {
    const columns = partners(this.headers, later.headers);
    const kept = columns.flatMap((to, from) => (to === undefined ? [] : [[from, to]]));
    const rows = partners(
      this.rows.map((cells) => JSON.stringify(kept.map(([from]) => cells[from]))),
      later.rows.map((cells) => JSON.stringify(kept.map(([, to]) => cells[to]))),
    );
    const numberIn = (list: (number | undefined)[]) => (number: number) => (list[number - 1] ?? -1) + 1;
    return { row: numberIn(rows), column: numberIn(columns) };
  }
}

/** For each entry of a list its index in a later one. Between the same neighbours a changed entry is still itself. */
function partners(before: string[], after: string[]): (number | undefined)[] {
  const origins: (number | undefined)[] = before.map((_, index) => index);
  for (const { type, index } of diff.arraySymbolDiff(before, after)) {
    if (type === "delete") origins.splice(index, 1);
    else origins.splice(index, 0, undefined);
  }
  const found: (number | undefined)[] = new Array(before.length).fill(undefined);
  let [from, to] = [0, 0];
  for (const [index, origin] of [...origins, before.length].entries()) {
    if (origin === undefined) continue;
    if (origin - from === index - to) for (let at = from; at < origin; at++) found[at] = to + at - from;
    if (origin < before.length) found[origin] = index;
    [from, to] = [origin + 1, index + 1];
  }
  return found;
}
