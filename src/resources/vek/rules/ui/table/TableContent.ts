import type { Values } from "vek/ui/model/types";
import pairUp from "./pairUp";

/** What a column's header says. */
export interface Head {
  /** The condition, or the attribute of the result, with the column's type before it. */
  name: string;
  operator: string;
}

/** The later numbers of rows and columns. They count from 1; 0 stands for those that are not there any more. */
export interface Moves {
  row(number: number): number;
  column(number: number): number;
  /** Where a row that stood at a number, and is not among them any more, has its neighbours now. */
  rowPlace(number: number): number;
  columnPlace(number: number): number;
  /** Nothing has moved. Others may have come behind the last. */
  areNone: boolean;
}

/** The members of a column's condition, by what they are of its head. */
const HEAD_MEMBERS: Record<string, keyof Head | undefined> = {
  Expression: "name",
  DataObjectAttributeName: "name",
  FixedOperator: "operator",
};

/** What the service holds of a rule. Rows and columns have no names, only their content tells them apart. */
export default class TableContent {
  private readonly gaps = { rows: new Set<number>(), columns: new Set<number>() };

  constructor(
    readonly heads: Head[],
    private readonly rows: string[][],
    /** The values of the rule's own record, and of its table's. */
    private readonly own: Values = {},
  ) {}

  /** @param columns With their conditions and results. */
  static of(columns: Values[], rows: Values[][], own: Values): TableContent {
    return new TableContent(
      columns.map(({ Type, Condition, Result }) => ({
        name: `${Type}\n${Condition?.Expression ?? Result?.DataObjectAttributeName ?? ""}`,
        operator: Condition?.FixedOperator ?? "",
      })),
      rows.map((cells) => columns.map(({ Id }) => cells.find(({ ColId }) => ColId === Id)?.Content ?? "")),
      Object.fromEntries(Object.entries(own).filter(([, value]) => typeof value !== "object")),
    );
  }

  get hitPolicy(): string | undefined {
    return this.own.HitPolicy;
  }

  equals(other: TableContent): boolean {
    const parts = ({ heads, rows, hitPolicy }: TableContent) => JSON.stringify([heads, rows, hitPolicy ?? null]);
    return parts(this) === parts(other);
  }

  /** What a member of one of the rule's records holds. */
  valueOf(record: Values, name: string): unknown {
    const { RowId, ColId, RuleId, Id } = record;
    if (ColId) return name === "Content" ? this.rows[RowId - 1]?.[ColId - 1] : undefined;
    if (RuleId === undefined || Id === undefined) return this.own[name] ?? "";
    const [head, part] = [this.heads[Id - 1], HEAD_MEMBERS[name]];
    return part === "name" ? head?.name.split("\n")[1] : part && head?.[part];
  }

  /** Takes over what the user has saved. */
  take(record: Values, members: Values): void {
    const { RowId, ColId, RuleId, Id } = record;
    for (const [name, value] of Object.entries(members)) {
      if (this.valueOf(record, name) === undefined || typeof value === "object") continue;
      const head = this.heads[Id - 1];
      if (ColId) this.rows[RowId - 1][ColId - 1] = value;
      else if (RuleId === undefined || Id === undefined) this.own[name] = value;
      else if (HEAD_MEMBERS[name] === "operator") head.operator = value;
      else head.name = `${head.name.split("\n")[0]}\n${value}`;
    }
  }

  /** A new row or column moves the later ones up. */
  add(set: string, record: Values): void {
    const { Id, Type, HitPolicy } = record;
    if (set === "/DecisionTables") this.own.HitPolicy = HitPolicy;
    else if (set === "/DecisionTableRows") this.rows.splice(Id - 1, 0, Array(this.heads.length).fill(""));
    else if (set === "/DecisionTableColumns") {
      this.heads.splice(Id - 1, 0, { name: `${Type}\n`, operator: "" });
      for (const cells of this.rows) cells.splice(Id - 1, 0, "");
    } else this.take(record, record);
  }

  /** The gap stays for now. */
  remove(path: string, { Id }: Values): void {
    (path.startsWith("/DecisionTableRows") ? this.gaps.rows : this.gaps.columns).add(Id - 1);
  }

  closeGaps(): void {
    const { rows, columns } = this.gaps;
    const without = <One>(list: One[], gaps: Set<number>) => list.filter((_, at) => !gaps.has(at));
    this.rows.splice(0, Infinity, ...without(this.rows, rows));
    for (const cells of this.rows) cells.splice(0, Infinity, ...without(cells, columns));
    this.heads.splice(0, Infinity, ...without(this.heads, columns));
    for (const gaps of [rows, columns]) gaps.clear();
  }

  /** @returns What tells, once rows and columns have come and gone in this very table, where those of now are. */
  track(): () => Moves {
    const [rows, heads] = [[...this.rows], [...this.heads]];
    const find = <One>(former: One[], present: One[]) => {
      const places = new Map(present.map((one, at) => [one, at]));
      return former.map((one) => places.get(one) ?? -1);
    };
    return () => movesBy(find(rows, this.rows), find(heads, this.heads));
  }

  copy(): TableContent {
    return new TableContent(structuredClone(this.heads), structuredClone(this.rows), { ...this.own });
  }

  /** Finds rows and columns again in a later state. */
  follow(later: TableContent): Moves {
    const textOf = ({ name, operator }: Head) => [`${name}\n${operator}`];
    const columns = pairUp(this.heads.map(textOf), later.heads.map(textOf));
    const kept = columns.flatMap((to, from) => (to < 0 ? [] : [[from, to]]));
    const rows = pairUp(
      this.rows.map((cells) => kept.map(([from]) => cells[from] ?? "")),
      later.rows.map((cells) => kept.map(([, to]) => cells[to] ?? "")),
    );

    // A column whose head has changed is known by its cells, and by what is left of the head.
    const lasting = rows.flatMap((to, from) => (to < 0 ? [] : [[this.rows[from], later.rows[to]]]));
    const partsOf = ({ heads }: TableContent, side: number) => {
      const isKept = new Set(kept.map((pair) => pair[side]));
      const open = [...heads.keys()].filter((at) => !isKept.has(at));
      const cellsOf = (at: number) => lasting.map((pair) => pair[side][at] ?? "");
      return { open, parts: open.map((at) => [heads[at].name, heads[at].name, heads[at].operator, ...cellsOf(at)]) };
    };
    const [former, present] = [partsOf(this, 0), partsOf(later, 1)];
    for (const [at, to] of pairUp(former.parts, present.parts, 0).entries()) {
      if (to >= 0) columns[former.open[at]] = present.open[to];
    }
    return movesBy(rows, columns);
  }
}

/** @param rows The later index of each, or -1, as of the `columns`. */
function movesBy(rows: number[], columns: number[]): Moves {
  const numberIn = (list: number[]) => (number: number) => (list[number - 1] ?? -1) + 1;
  return {
    row: numberIn(rows),
    column: numberIn(columns),
    rowPlace: placeIn(rows),
    columnPlace: placeIn(columns),
    areNone: [rows, columns].every((list) => list.every((to, from) => to === from)),
  };
}

/** Behind the last of those before it that are still there or, if there are none, before the next. */
const placeIn = (list: number[]) => (number: number) => {
  const before = list.slice(0, number - 1).findLast((to) => to >= 0);
  return before === undefined ? (list.slice(number - 1).find((to) => to >= 0) ?? 0) + 1 : before + 2;
};
