import ChangeOrder from "./ChangeOrder";
import type Changes from "./Changes";
import is from "./is";
import type Knowledge from "./Knowledge";
import type Readings from "./Readings";
import type { Change, Part, ReadRequest, Records, Save } from "./types";

const MOST_DELAYS = 6;

type Ahead = Pick<ReadRequest, "key" | "isWhole">;

/** What has to be read before a save leaves. */
export default class ReadsAhead {
  constructor(
    private readonly records: Records,
    private readonly changes: Changes,
    private readonly readings: Readings,
    private readonly knowledge: Knowledge,
  ) {}

  find(save: Save, open: readonly Change[], parts: readonly Part[]): Ahead[] {
    // Where each reading tells other values, or another ETag, nobody is ever sure. Then the ETags that go along have to do.
    const isVain = save.delays >= MOST_DELAYS;
    const unguarded = isVain ? [] : parts.filter((part) => this.isUnguarded(part, save));
    return [
      ...open.filter((change) => !isVain || this.isUnclear(change)).flatMap((change) => this.findUnsure(change)),
      ...unguarded.map(({ key, changes: [{ sight }] }) => ({ key, isWhole: !!sight })),
    ];
  }

  /** Nobody knows what has become of it. */
  private isUnclear(change: Change): boolean {
    return [change, ...this.changes.of(change.key).filter(is.creation)].some(is.doubtful);
  }

  /** Nobody knows what has become of the change, what it would replace, or with which ETag it has to go. */
  private findUnsure(change: Change): Ahead[] {
    const { key, what, path, sight } = change;
    const { readings, records } = this;
    const own = [{ key, isWhole: !!sight }];
    if (this.isUnclear(change)) return own;
    if (this.changes.of(key).some(is.creation)) return [];
    if (!records.recordOf(key) && (what === "call" || records.hasETagOf?.(change))) return [];
    if (readings.isUnsure(key, path)) return own;
    if (!sight) return [];
    const isOld = (part: string) => !readings.covers(key, part);
    if (this.knowledge.partsOf(key).some(isOld)) return own;
    // What hasn't come with the others may be gone, or belong to another order by now.
    const left = sight.keys.filter((part) => part !== key && isOld(part));
    return left.map((part) => ({ key: part, isWhole: false }));
  }

  /** It goes without its ETag, and may be another one than its user knows. */
  private isUnguarded({ key, eTag, guard }: Part, { askedAt }: Save): boolean {
    if (eTag !== ChangeOrder.UNGUARDED || guard === key) return false;
    return guard ? !this.readings.covers(guard, key) : (this.readings.of(key)?.readAt ?? 0) < askedAt;
  }
}
