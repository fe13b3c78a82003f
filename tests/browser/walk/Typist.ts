import dom from "vek.util.dom";
import type { Place, Shown } from "./Page";

/** How somebody gets from one field to the next. */
export const WAYS = ["Enter", "arrows", "Tab"] as const;
export type Way = (typeof WAYS)[number];

/** Somebody who fills in a table, looks at his paper meanwhile, and knows what the keys do. */
export default class Typist {
  /** From the last field of a row to the first one of the next. */
  private readonly stopsBetweenRows: number;

  constructor(
    /** As he has seen them when he began. */
    private readonly rows: Shown[],
    private row: number,
    private member: number,
    private readonly way: Way,
    private readonly isGrid: boolean,
  ) {
    const { fields } = rows[row];
    const stops = dom.tabbables(fields[0].closest("tr"));
    this.stopsBetweenRows = stops.length - stops.indexOf(fields[fields.length - 1]) + stops.indexOf(fields[0]);
  }

  /** The field that the next value is meant for; nothing behind the last row. */
  get aim(): { place: Place; key: string; member: number } | undefined {
    const { member, row, rows } = this;
    return rows[row] && { place: rows[row].place, key: rows[row].key, member };
  }

  /** What is below his row in place of what he has seen there; nothing if one of them has gone. */
  findOtherBelow(present: Shown[]): string | undefined {
    const [own, next] = this.rows.slice(this.row);
    const at = present.findIndex(({ key, place }) => key === own?.key && place === own.place);
    const below = at < 0 ? undefined : present[at + 1]?.key;
    const isThere = present.some(({ key }) => key === next?.key);
    return isThere && below !== next.key ? below : undefined;
  }

  /**
   * Enter leads to the records that he means, wherever they are, and in a grid so do the other keys; but Tab can't count the
   * fields of a missing one.
   */
  mustLookUp(present: Shown[]): boolean {
    if (this.way === "Enter") return false;
    const hasGone = this.rows.slice(this.row, this.row + 2).some(({ key }) => !present.some((row) => row.key === key));
    return this.isGrid ? this.way === "Tab" && hasGone : hasGone || !!this.findOtherBelow(present);
  }

  /** Now the next field is meant. @returns The keys that lead there. */
  goOn(): string[] {
    const { isGrid, member, row, rows, way } = this;
    const isLast = row >= rows.length - 1;
    if (way === "Enter") {
      this.row++;
      return ["Enter"];
    }
    if (way === "arrows") {
      if (isLast) return [];
      this.row++;
      // In a grid, F2 leads out of a field and into it. Lists have F7 for that.
      const leap = isGrid ? "F2" : "F7";
      return [leap, "ArrowDown", leap];
    }
    if (member < rows[row].fields.length - 1) {
      this.member++;
      return ["Tab"];
    }
    // Tab leaves a list behind a row's last field, and a grid behind the last row.
    if (!isGrid || isLast) return [];
    [this.row, this.member] = [row + 1, 0];
    return Array.from({ length: this.stopsBetweenRows }, () => "Tab");
  }
}
