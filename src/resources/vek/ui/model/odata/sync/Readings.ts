import type { Values } from "../../types";
import type Changes from "./Changes";
import type Families from "./Families";
import type { Moment, Records } from "./types";

/** What is known about a record as it was told last. */
interface Reading {
  /** When the service had been asked for it. */
  readAt: Moment;
  /** When it has answered. */
  toldAt: Moment;
  /** The first answer with its present ETag, which vouches for what has come with that, or was asked for since. */
  first: { readAt: Moment; toldAt: Moment };
  /** It has values that may be older than its ETag. */
  isMixed: boolean;
  /** Its ETag may be older than its values: they have come without one. */
  hasOldETag: boolean;
  /** It has no more values than those. */
  isAll: boolean;
}

/** A record as an answer tells it. */
interface Version {
  key: string;
  values: Values;
  leftAt: Moment;
  eTag?: string;
  /** Whether the record has no other values. */
  isAll: boolean;
  /** Whether it is another one than what is there. */
  isOther: boolean;
}

/** How old the records are that the service has told. Answers come in any order, and it carries out requests in any. */
export default class Readings {
  private readonly latest = new WeakMap<object, Reading>();
  /** By key: when the user's own changes may have given a record an ETag that what was asked for before doesn't know. */
  private readonly renewed = new Map<string, Moment>();
  /** By key: the ETags that one after the other had, until his own changes have given it the last. */
  private readonly own = new Map<string, readonly string[]>();
  /** When he has changed anything. */
  changedAt = 0;
  /** By key: when a record has turned out to be gone. What was asked for before may still tell of it. */
  private readonly gone = new Map<string, Moment>();

  constructor(
    private readonly records: Records,
    private readonly changes: Changes,
    private readonly families: Families,
    private readonly tick: () => Moment,
  ) {}

  of(key: string): Reading | undefined {
    const record = this.records.recordOf(key);
    const known = record && this.latest.get(record);
    const readAt = record && !known ? this.records.readAtOf?.(key) : undefined;
    if (!record || readAt === undefined) return known;
    const first = { readAt, toldAt: readAt };
    const reading = { ...first, first, isMixed: false, hasOldETag: false, isAll: false };
    this.latest.set(record, reading);
    return reading;
  }

  /**
   * Takes over what an answer has told, as far as that counts.
   * @param isAll Whether the record has no other values.
   * @returns "behind" if something later is there, "unclear" if nobody can know which of two is the later one.
   */
  merge(key: string, values: Values, leftAt: Moment, eTag?: string, isAll = false): "latest" | "behind" | "unclear" {
    const former = this.of(key);
    // It may have come back, from another order.
    if (this.isGone(key, Math.max(leftAt, former?.readAt ?? 0))) return "behind";
    // Of a record that wasn't there, nobody could say what his changes made of it.
    if (!former && this.changedAt > leftAt) this.renewed.set(key, this.changedAt);
    const isOther = this.isOther(key, values, eTag, former);
    const told = { key, values, leftAt, eTag, isAll, isOther };
    const isCrossing = !!former && this.isCrossing(told, former);
    // Between two lists, the later one is shown until somebody wants to change something: they may have thousands of rows.
    const isAtStake = isCrossing && (isAll || former.isAll || this.changes.of(key).length > 0);
    const isRenewed = this.renewedAt(key) > leftAt;
    if (!former || !(isRenewed || isAtStake || former.readAt > leftAt)) {
      this.replace(former, told, isCrossing);
      return "latest";
    }
    const isDoubtful = isRenewed || isAtStake || this.isDoubtful(key, former);
    this.complete(former, told, isAtStake);
    return isDoubtful && this.hasOtherValues(key, values) ? "unclear" : "behind";
  }

  private isOther(key: string, values: Values, eTag?: string, former?: Reading): boolean {
    if (this.records.eTagOf(key) !== eTag) return true;
    // An ETag tells of the values only if those that are there have come with theirs.
    const isTelling = eTag && !(former && isPatchy(former));
    return !isTelling && this.hasOtherValues(key, values);
  }

  private hasOtherValues(key: string, values: Values): boolean {
    const { records } = this;
    // Thousands of new rows have nothing to be compared with.
    if (!records.recordOf(key)) return false;
    return Object.entries(values).some(([name, value]) => {
      const present = records.valueAt(key, name);
      return present !== undefined && !records.isSame(value, present, key, name);
    });
  }

  /** Whether each was asked for before the other had come, and tells something else: nobody knows the later one. */
  private isCrossing({ key, values, leftAt, eTag, isOther }: Version, { readAt, toldAt }: Reading): boolean {
    const isAtOnce = readAt < leftAt && leftAt < toldAt;
    return isAtOnce && (eTag ? isOther : this.hasOtherValues(key, values));
  }

  /** Whether nobody knows for sure that the values and the ETag are of one version, and the present one. */
  private isDoubtful(key: string, reading: Reading): boolean {
    return isPatchy(reading) || this.isRenewed(key);
  }

  /** A later version takes the place of what is there, as far as it tells it. */
  private replace(former: Reading | undefined, told: Version, isCrossing: boolean): void {
    const { records } = this;
    const { key, values, leftAt, eTag, isAll, isOther } = told;
    const hasOldETag = !!records.eTagOf(key) && !eTag;
    const isLikeThis = !!former && !isOther && !this.isDoubtful(key, former);
    const isPartly = () => !!records.recordOf(key) && !isAll && !records.namesIn(key).every((name) => name in values);
    const isMixed = isCrossing || (!isLikeThis && isPartly());
    records.put(key, values, eTag);
    const times = { readAt: leftAt, toldAt: this.tick() };
    const first = former && !isOther ? former.first : times;
    const reading = { ...times, first, isMixed, hasOldETag, isAll: isAll || (!isOther && !!former?.isAll) };
    this.latest.set(records.recordOf(key) as object, reading);
  }

  /** An earlier version adds what the present one has not told. */
  private complete(present: Reading, told: Version, isAtStake: boolean): void {
    const { key, values, eTag, isAll, isOther } = told;
    const lacking = Object.entries(values).filter(([name]) => this.records.valueAt(key, name) === undefined);
    if (lacking.length) {
      this.records.put(key, Object.fromEntries(lacking));
      // What was asked for until now may be older.
      present.toldAt = this.tick();
    }
    present.isMixed ||= isAtStake || (isOther && lacking.length > 0);
    // It tells of the same version.
    present.isAll ||= isAll && !!eTag && !isOther;
  }

  /** The user's own change, which had left at that time, has given the record this ETag. */
  noteETag(key: string, eTag: string, leftAt: Moment): void {
    this.renew([key]);
    this.records.put(key, {}, eTag);
    const times = { readAt: this.tick(), toldAt: this.tick() };
    Object.assign(this.of(key) ?? {}, times, { first: { ...times, readAt: leftAt } });
  }

  /** The user's own change has replaced the record's ETag, which the service had compared. */
  noteOwn(key: string, [former, eTag]: readonly [string, string]): void {
    const own = this.own.get(key) ?? [];
    this.own.set(key, [...(own.at(-1) === former ? own : [former]), eTag]);
  }

  /** Whether nobody but the user has changed the record since it had that ETag. */
  isOwn(key: string, eTag: string): boolean {
    const present = this.records.eTagOf(key);
    const own = this.own.get(key) ?? [];
    return eTag === present || (own.includes(eTag) && own.at(-1) === present);
  }

  /** These have got new ETags, too, or may have. @param at If that has been noticed only now. */
  renew(keys: readonly string[], at = this.tick()): void {
    this.changedAt = at;
    for (const key of keys) this.renewed.set(key, at);
  }

  /** When the user's own changes may have made another one of the record. */
  renewedAt(key: string): Moment {
    return this.renewed.get(key) ?? 0;
  }

  /** What had been asked for before may have another ETag by now. Thousands of records may get one by a single change. */
  private newETagAt(key: string): Moment {
    return this.families.isJoined(key) ? this.changedAt : this.renewedAt(key);
  }

  /** Whether the user's own changes may have given the record an ETag that nobody has read. */
  isRenewed(key: string): boolean {
    return this.newETagAt(key) > (this.of(key)?.readAt ?? 0);
  }

  /**
   * Whether the record has been read while the user's own change was under way, and nobody knows which of both is the later one.
   * @param eTags With which that has left, and which it has given the record.
   */
  isCrossed(key: string, leftAt: Moment, [sent, told]: (string | undefined)[]): boolean {
    const present = this.records.eTagOf(key);
    const reading = this.of(key);
    if (!reading) return this.isGone(key, leftAt);
    return sent && !reading.hasOldETag ? present !== sent && present !== told : reading.toldAt > leftAt;
  }

  noteGone(key: string): void {
    this.gone.set(key, this.tick());
  }

  /** @param since What was asked for later may tell of another one. */
  isGone(key: string, since = 0): boolean {
    return (this.gone.get(key) ?? 0) > since;
  }

  /** Whether nobody knows with which ETag a change of the record has to go, or what is there at the path. */
  isUnsure(key: string, path?: string): boolean {
    const reading = this.of(key);
    if (!reading || isPatchy(reading) || this.records.mustRead?.(key)) return true;
    // An empty value may have been left out.
    const isThere =
      !path || reading.isAll || (this.records.isKnown?.(key, path) ?? this.records.valueAt(key, path) !== undefined);
    if (!isThere) return true;
    return this.isRenewed(key) && !!this.records.eTagOf(key);
  }

  /** Whether an order's ETag vouches for its item. */
  covers(key: string, part: string): boolean {
    const { first } = this.of(key) ?? {};
    const { readAt, isMixed, first: own } = this.of(part) ?? {};
    if (!first || !own || !readAt || isMixed) return false;
    // Since the user's own change had left, somebody else may have changed the item.
    const seenAt = readAt > own.toldAt ? readAt : own.readAt;
    return seenAt === first.readAt || seenAt > first.toldAt;
  }
}

/** Whether its values and its ETag may be of several versions. */
const isPatchy = ({ isMixed, hasOldETag }: Reading): boolean => isMixed || hasOldETag;
