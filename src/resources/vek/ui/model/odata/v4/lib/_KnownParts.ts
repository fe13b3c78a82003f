import script from "vek.util.script";
import type { Values } from "../../../types";
import Helper from "./_Helper";
import type Records from "./_Records";
import type { OwnChange, OwnChanges } from "./_Records";
import type Requestor from "./_Requestor";

/** An entity has got a new ETag by a read, and not by its user's own change of it. */
export interface Renewal {
  former: string;
  at: number;
  /** When the service had been asked. */
  readAt: number;
  /** What belongs to the entity has turned out to be as its user knows it. */
  isKnown?: boolean;
}

/** Of those that have been added, more will have been on show long since. */
const KEPT = 20;

/**
 * Whether the user can know what belongs to an entity by its ETag. Who changes an order's item gives the order a new one, as a
 * colleague does who changes another item, and the order may have been read alone since.
 */
export default class KnownParts implements OwnChanges {
  /** By record, as are all below. */
  private readonly renewals = new WeakMap<object, Renewal>();
  private readonly changes = new WeakMap<object, OwnChange>();
  /** When a read has last brought another value, by property. */
  private readonly brought = new WeakMap<object, Map<string, number>>();
  /** When the user has last changed something that belongs to the entity. */
  private readonly changedBelow = new WeakMap<object, number>();
  /** When the service had changed the entity without telling its new ETag. */
  private readonly untold = new WeakMap<object, number>();
  /** What the user's own actions have added last, as the service has told it. */
  private added: Values[] = [];
  /** The answer to a change of the user's own is being taken: whoever knew the entity knows it still. */
  private isOwn = false;

  constructor(
    private readonly requestor: Requestor,
    private readonly records: Records,
  ) {}

  /** The entity is about to get newer data. */
  noteRead(record: Values, fresh: Values): void {
    const [former, present] = [record["@odata.etag"], fresh["@odata.etag"]];
    if (!former || !present) return;
    const readAt = this.requestor.leftAt.get(fresh) ?? Number.POSITIVE_INFINITY;
    if (readAt > (this.untold.get(record) ?? 0)) this.untold.delete(record);
    if (former === present || this.isOwn) return;
    const at = this.requestor.tick();
    this.renewals.set(record, { former, at, readAt });
    const times = this.brought.get(record) ?? new Map<string, number>();
    for (const name in fresh) if (!Helper.isObject(fresh[name]) && fresh[name] !== record[name]) times.set(name, at);
    this.brought.set(record, times);
  }

  takeOwn(take: () => void): void {
    this.isOwn = true;
    try {
      take();
    } finally {
      this.isOwn = false;
    }
  }

  /**
   * The user himself has changed an entity.
   * @param isTold Whether its data are what the service has made of it.
   */
  noteOwn(record: Values, owners: readonly string[], isTold: boolean): void {
    // What is read because of it leaves later.
    const at = this.requestor.tick();
    const untoldAt = isTold ? (this.changes.get(record)?.untoldAt ?? 0) : at;
    this.changes.set(record, { at, values: isTold ? { ...record } : {}, untoldAt });
    if (!isTold) this.untold.set(record, at);
    for (const owner of owners.flatMap((address) => this.records.recordOf(address) ?? [])) {
      this.changedBelow.set(owner, at);
      this.untold.set(owner, at);
    }
  }

  /**
   * Nobody could find out what the user's own change has made of the entity. Whatever a later read brings may be somebody
   * else's doing.
   */
  noteUnread(record: Values): void {
    this.changes.delete(record);
  }

  changeOf(record: Values, since: number): OwnChange | undefined {
    const change = this.changes.get(record);
    return change && change.at > since ? change : undefined;
  }

  hasBrought(record: Values, name: string, since: number): boolean {
    return (this.brought.get(record)?.get(name) ?? 0) > since;
  }

  isAbove(record: Values, since: number): boolean {
    return (this.changedBelow.get(record) ?? 0) > since;
  }

  noteAdded(record: Values): void {
    this.added = [{ ...record }, ...this.added.slice(0, KEPT - 1)];
  }

  hasAdded(record: Values): boolean {
    // What came along with it is compared by itself.
    const isSame = (own: Values, name: string) =>
      name.includes("@") ||
      script.equal(own[name], record[name]) ||
      (Helper.isObject(record[name]) && !Object.hasOwn(own, name));
    return this.added.some((own) => Object.keys(record).every((name) => isSame(own, name)));
  }

  /** Whether the user's own changes have given the entity an ETag that nobody has read yet. */
  isOutdated(record: Values): boolean {
    return this.untold.has(record);
  }

  /** The last time that a read has brought the entity a new ETag. */
  renewalOf(record: Values): Renewal | undefined {
    return this.renewals.get(record);
  }
}
