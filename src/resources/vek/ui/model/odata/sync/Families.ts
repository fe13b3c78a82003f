import type { Part, Records } from "./types";

/** The parts of a save that was refused for an old ETag, and by key those that have yet to be read since. */
interface Refusal {
  parts: readonly Part[];
  unread: Map<string, Part>;
}

/**
 * Which records get new ETags along with others. An item's change gives its order one, since the total may be another. Some services
 * give new ones to all that belongs together, and some don't say what does: that is learned from the conflicts in which nobody else
 * had a part.
 */
export default class Families {
  private refusals: Refusal[] = [];
  /** The kinds of records that get new ETags by each change of what they belong together with. */
  private readonly joined = new Set<string>();
  /** Kinds of records, in orders that were refused though nobody knows that any of them belong together. */
  private readonly refused: string[][] = [];
  /** By key, for records that were refused in all orders: one to which they seem to belong. */
  private readonly guessed = new Map<string, string>();

  constructor(private readonly records: Records) {}

  /** The record, and those that it belongs to. */
  of(key: string): string[] {
    const { records } = this;
    const guessed = this.guessed.get(key) ?? key;
    return [...new Set([key, ...records.ownersOf(key), ...(records.namedOwnersOf?.(key) ?? []), guessed])];
  }

  /** Whether changes of others may give the record a new ETag, though they don't belong to it. */
  isJoined(key: string): boolean {
    return this.joined.has(kindOf(key));
  }

  /** Where nobody knows what belongs together: the kinds of these records, in an order that has yet to be refused. */
  orderKinds(keys: readonly string[]): (key: string) => number {
    const all = keys.map(kindOf);
    // An order has several items.
    const countOf = (kind: string) => all.filter((one) => one === kind).length;
    const kinds = [...new Set(all)].sort((one, other) => countOf(one) - countOf(other));
    const isMeant = this.refused.some((one) => one.every((kind) => kinds.includes(kind)));
    const order = isMeant ? (this.findOrder(kinds) ?? kinds) : [];
    return (key) => order.indexOf(kindOf(key));
  }

  private findOrder(kinds: string[]): string[] | undefined {
    return ordersOf(kinds).find((order) => !this.refused.some((one) => isWithin(one, order)));
  }

  /** The service has refused the parts for an old ETag. */
  noteConflict(parts: readonly Part[]): void {
    // An action may have been refused for a reason of its own, or a part for want of its ETag; and so has the first part, ahead of
    // which nothing was changed.
    const isOther = ({ eTag, changes: [{ what }] }: Part) => what === "call" || (!eTag && what !== "creation");
    if (!parts.slice(1).some(isCompared) || parts.some(isOther)) return;
    this.refusals.push({ parts, unread: new Map(parts.filter(isCompared).map((part) => [part.key, part])) });
  }

  /** The service refuses the parts, though they leave as what belongs together: it means something else, such as a colleague's lock. */
  unlearn(parts: readonly Part[]): void {
    if (parts.some(({ key, guard = key }) => guard !== key))
      for (const { key } of parts) this.joined.delete(kindOf(key));
  }

  /** A record has been read. */
  noteRead(key: string, eTag?: string): void {
    for (const refusal of this.refusals) {
      const part = refusal.unread.get(key);
      // Lists may tell none.
      if (!part || !eTag) continue;
      refusal.unread.delete(key);
      const isOthers = part.eTag !== eTag;
      if (isOthers || !refusal.unread.size) this.refusals = this.refusals.filter((one) => one !== refusal);
      if (!isOthers && !refusal.unread.size) this.learn(refusal.parts);
    }
  }

  /** Nobody else has changed any of the records. */
  private learn(parts: readonly Part[]): void {
    const { size } = this.joined;
    const kinds = new Map<string, string>();
    for (const part of parts) {
      const family = this.of(part.key);
      const common = family.find((key) => kinds.has(key));
      if (common && isCompared(part))
        for (const kind of [kindOf(common), kinds.get(common) as string, kindOf(part.key)]) this.joined.add(kind);
      for (const key of family) if (!kinds.has(key)) kinds.set(key, kindOf(part.key));
    }
    if (this.joined.size === size) this.guess(parts);
  }

  /** Another order may do. If there is none, they belong together. */
  private guess(parts: readonly Part[]): void {
    const kinds = parts.map(({ key }) => kindOf(key));
    const refused = kinds.filter((kind, i) => kind !== kinds[i - 1]);
    const isNews = !this.refused.some((one) => one.join() === refused.join());
    if (isNews) this.refused.push(refused);
    // A single refusal may have had another reason, such as a colleague's lock.
    if (isNews && (refused.length === 1 || this.findOrder([...new Set(kinds)]))) return;
    const loose = parts.filter(({ key }) => this.guessed.has(key) || this.of(key).length === 1);
    for (const { key } of loose) {
      this.joined.add(kindOf(key));
      if (!this.guessed.has(key)) this.guessed.set(key, key);
    }
    const [owner, ...others] = loose.map(({ key }) => this.guessed.get(key) as string);
    for (const [key, one] of this.guessed) if (others.includes(one)) this.guessed.set(key, owner);
  }
}

const kindOf = (key: string): string => key.split("(")[0];

const isCompared = ({ eTag }: Part): boolean => !!eTag && eTag !== "*";

const isWithin = (some: readonly string[], all: readonly string[]): boolean =>
  some.join() === all.filter((one) => some.includes(one)).join();

/** All orders; of more than three, there are too many to try. */
const ordersOf = (all: string[]): string[][] =>
  all.length > 3
    ? [all.toReversed()]
    : all.flatMap((one, i) => {
        const rest = all.toSpliced(i, 1);
        return rest.length ? ordersOf(rest).map((order) => [one, ...order]) : [[one]];
      });
