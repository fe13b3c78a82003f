import queryOfLink from "./queryOfLink";

/** So many records at a list's beginning are looked for in later pages: others may have deleted the first one. */
const LOOKED_FOR = 2;

/** An ended session or a broken line says nothing of what was asked for. */
const REFUSALS = [400, 404, 405, 422, 501];

/** What came for `$skip`. */
export interface RangeAnswer {
  position: number;
  records: readonly unknown[];
  /** Names the list with its order. */
  list: string;
  /** The position for which it was asked. */
  goal: number;
  /** Whether the service has cut it, and leads on by a link. */
  isCut: boolean;
}

/** How to get to a place in a list. Many services pass over `$skip`, or refuse it, and lead on by their links alone. */
export default class PageWays {
  /** By position: the query with which the service goes on from there. */
  private readonly links = new Map<number, string>();
  private hasLinks: boolean;
  /** The first records that a list had. */
  private beginning?: Pick<RangeAnswer, "records" | "list">;
  private isBeginningCurrent = false;
  /** Unknown until a page from further below could be compared with the beginning. */
  private heedsSkip?: boolean;
  /** The mark of the first record of an answer from further below that may as well be the list's beginning. */
  private suspect?: unknown;

  /**
   * @param before What was learnt while the records had other places.
   * @param markOf Gives what tells a record apart.
   */
  constructor(
    before?: PageWays,
    private readonly markOf: (record: unknown) => unknown = before?.markOf ?? ((record) => record),
  ) {
    this.hasLinks = !!before?.hasLinks;
    this.heedsSkip = before?.heedsSkip;
    this.beginning = before?.beginning;
  }

  /** Whether a place can be reached from the beginning only, page by page. */
  get mustFollow(): boolean {
    return this.heedsSkip === false;
  }

  /** Where to begin to read, in order to get to a position. */
  startFor(position: number): number {
    if (this.heedsSkip || this.links.has(position)) return position;
    if (this.mustFollow) return Math.max(0, ...[...this.links.keys()].filter((at) => at < position));
    const isDoubtful = this.suspect !== undefined || (this.hasLinks && !this.isBeginningCurrent);
    return isDoubtful ? 0 : position;
  }

  linkAt(position: number): string | undefined {
    return this.links.get(position);
  }

  note(position: number, link?: string): void {
    const query = queryOfLink(link);
    if (!query) return;
    this.links.set(position, query);
    this.hasLinks = true;
  }

  /** The record there has gone, and those behind it have moved up. */
  dropAt(position: number): void {
    for (const at of this.links.keys()) if (at > position) this.links.delete(at);
    if (position < LOOKED_FOR) this.isBeginningCurrent = false;
  }

  /**
   * Compares an answer with the list's beginning.
   * @returns Whether it is of use. If not, the next one will be, from where `startFor` says then.
   */
  accept({ position, records, list, goal, isCut }: RangeAnswer): boolean {
    const [first] = records;
    if (first === undefined) return true;
    if (!position) {
      this.beginning = { records: records.slice(0, LOOKED_FOR), list };
      this.isBeginningCurrent = true;
      if (this.suspect !== undefined) this.heedsSkip = this.markOf(first) !== this.suspect;
      this.suspect = undefined;
      return this.mustFollow || !isCut || records.length > goal;
    }
    if (this.heedsSkip) return true;
    // Whoever was further down before the first page came has nothing yet to compare with.
    const known = this.beginning?.list === list ? this.beginning.records.slice(0, position) : undefined;
    if (!known && !isCut) return true;
    const marks = new Set(records.map(this.markOf));
    if (!known || known.some((record) => marks.has(this.markOf(record)))) {
      this.suspect = this.markOf(first);
      return false;
    }
    this.heedsSkip = true;
    return true;
  }

  /** The service has answered `$skip` by a failure. @returns Whether there is another way. */
  refuseSkip(status?: number | string): boolean {
    if (!this.hasLinks || this.heedsSkip !== undefined || !REFUSALS.includes(Number(status))) return false;
    this.heedsSkip = false;
    return true;
  }
}
