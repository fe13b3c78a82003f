import type { Moment, ReadRequest, Records, Request } from "./types";

/** Which records have to be read. Of two answers that cross, nobody could tell the later one, so each is asked for once at a time. */
export default class Reads {
  /** By key: since when, and whether with what belongs to it. */
  private readonly wanted = new Map<string, { at: Moment; isWhole: boolean }>();

  constructor(
    private readonly records: Records,
    private readonly underWay: Map<Request, Moment>,
    private readonly tick: () => Moment,
  ) {}

  want(key: string, isWhole = false): void {
    this.wanted.set(key, { at: this.tick(), isWhole });
  }

  /** The same, but if it is wanted already, that will do. */
  need(key: string, isWhole: boolean): void {
    const wanted = this.wanted.get(key);
    if (!wanted || (isWhole && !wanted.isWhole)) this.want(key, isWhole);
  }

  isWanted(key: string): boolean {
    return this.wanted.has(key);
  }

  /** Whether somebody wants it, and nobody what belongs to it. */
  isWantedAlone(key: string): boolean {
    return this.wanted.get(key)?.isWhole === false;
  }

  /** @param leftAt An answer has come to what had left then. What was wanted later still is. */
  drop(key: string, leftAt = Number.POSITIVE_INFINITY): void {
    if ((this.wanted.get(key)?.at ?? 0) < leftAt) this.wanted.delete(key);
  }

  due(): ReadRequest[] {
    const due: ReadRequest[] = [];
    for (const [key, { isWhole }] of [...this.wanted].sort(([, one], [, other]) => +other.isWhole - +one.isWhole)) {
      const read: ReadRequest = { kind: "read", key, isWhole };
      if ([...this.underWay.keys()].some((one) => one.kind === "read" && this.isCrossing(one, read))) continue;
      due.push(read);
      this.underWay.set(read, this.tick());
    }
    return due;
  }

  private isCrossing(one: ReadRequest, other: ReadRequest): boolean {
    const isWithin = (part: ReadRequest, { key, isWhole }: ReadRequest) =>
      part.key === key || (isWhole && this.records.ownersOf(part.key).includes(key));
    return isWithin(one, other) || isWithin(other, one);
  }
}
