import script from "vek.util.script";

/** What a record is to hold once an entry has ended. */
interface Expectation {
  holds: unknown;
  because: string;
  /** The entry has ended with what the user has just done. */
  isFinal?: boolean;
  /** The field has no item of that name yet. Until one comes, the text gives way to what others have stored. */
  isUnlisted?: boolean;
}

/** A record, as the user knows it. */
export interface Target {
  key?: string;
  /** What the page has heard of its value so far. */
  seen?: unknown;
  /** What stands in the field. */
  text?: string;
}

/** What the user has begun to enter, for which record. */
interface Entry {
  key: string;
  /** Whether nothing stood in the field. A key without an item looks so, too, and nobody can empty that. */
  wasEmpty: boolean;
  before: unknown;
  /** What the user has seen there, and others have replaced. Who enters the same again has changed nothing. */
  replaced: unknown[];
  /** Nobody can say what was there before: an entry is on its way, and is still checked, or others have been at work too. */
  isInDoubt?: boolean;
  expected?: Expectation;
  /** What comes after is another one. */
  isConfirmed?: boolean;
  /** Not by typing alone: some of it may be stored already. */
  isPressed?: boolean;
  /** By Escape, after which the same key means something else. */
  isTakenBack?: boolean;
}

export interface Sight {
  key?: string;
  isMarked: boolean;
  shown: string;
  shownAnew: string;
}

/**
 * What users may trust in:
 * - when nobody works in a field, it shows what its record holds, as a new field would, or is marked;
 * - to show a record changes nothing, and no entry reaches another record;
 * - what is entered is stored, or the field is marked;
 * - Escape brings back what was there.
 */
export default class FieldReference {
  readonly faults: string[] = [];
  private held = new Map<string, unknown>();
  /** Since somebody worked in the field. The last one is that of the record which is shown. */
  private entries: Entry[] = [];
  /** Whether the service has turned down one of them. The page may not know yet when the user enters the same again. */
  private isRefused = false;
  /** Records that may still get what a marked field holds, such as a name whose items have yet to come. */
  private readonly awaiting = new Set<string>();

  /**
   * @param isLive Whether each letter counts at once.
   * @param isChecked Whether entries take a while to be checked. They go on once their record is shown again.
   */
  constructor(
    private readonly isLive = false,
    private readonly isChecked = false,
  ) {}

  /** What the app or somebody else has changed, while the user saw this. */
  takes(records: Map<string, unknown>, shown?: Target): void {
    for (const entry of this.entries) {
      if (script.equal(records.get(entry.key), this.held.get(entry.key))) continue;
      entry.replaced.push(entry.before);
      if (entry.key === shown?.key) entry.replaced.push(shown.seen);
      entry.before = records.get(entry.key);
      if (entry.isConfirmed || this.isLive) entry.expected = undefined;
    }
    this.held = structuredClone(records);
  }

  /** The user does something in the field. @param expected What comes of it, if that is known. */
  acts({ key, seen, text }: Target, expected?: Expectation): void {
    if (key === undefined) return;
    const last = this.entries.at(-1);
    const entry = last?.key === key && !last.isConfirmed ? last : this.begin({ key, seen, text }, last);
    entry.expected = expected;
    entry.isConfirmed = expected?.isFinal;
    entry.isTakenBack = false;
    if (entry !== last) this.entries.push(entry);
  }

  private begin({ key, seen, text }: Target & { key: string }, last?: Entry): Entry {
    const isNext = last?.key === key;
    const wasEmpty = text === "";
    if (isNext && last.expected) {
      const hasEmptiedNothing = last.wasEmpty && isNothing(last.expected.holds);
      // That may be on its way still.
      return { key, wasEmpty, before: hasEmptiedNothing ? last.before : last.expected.holds, replaced: [] };
    }
    const held = this.held.get(key);
    const isReplaced = !isSame(seen, held);
    return {
      key,
      wasEmpty,
      before: held,
      replaced: isReplaced ? [seen] : [],
      isInDoubt: isNext && (isReplaced || this.isChecked),
    };
  }

  /** The user presses something in the field, or in what it has opened. */
  presses(target: Target, expected?: Expectation): void {
    this.acts(target, expected);
    const entry = this.entries.at(-1);
    if (entry) entry.isPressed = true;
  }

  /** The user goes on, or has pressed Enter. */
  confirms(): void {
    const entry = this.entries.at(-1);
    if (entry) entry.isConfirmed = true;
  }

  /** The app shows the same record anew. What a live field has stored by then stays. */
  isShownAnew(): void {
    const entry = this.entries.at(-1);
    if (entry && this.isLive) entry.isPressed = true;
  }

  /** The field has got another record without a word, and has given the focus away. */
  dropsText(): void {
    const entry = this.entries.at(-1);
    if (entry) entry.expected = { holds: entry.before, because: "the text was dropped" };
  }

  /** Of an edit, by the service. The field is marked, or shows what its record holds. */
  hearsRefusal(): void {
    this.isRefused = true;
    this.hearsOfLeft();
  }

  /** A save has told which entries it has left behind, also if their records are out of view. The next one takes them along. */
  hearsOfLeft(): void {
    for (const { key } of this.entries) this.awaiting.add(key);
  }

  escapes(isTyping: boolean): void {
    const entry = this.entries.at(-1);
    if (!entry || entry.isConfirmed) return;
    // Who has typed what was there has nothing to take back. A search field is emptied then.
    const isNews = !entry.expected || !isSame(entry.expected.holds, entry.before);
    // A live field has stored the letters by then, and can only bring back what the page knew.
    const isKnown = !entry.isInDoubt && !(this.isLive && entry.replaced.some((value) => !isSame(value, entry.before)));
    const isTakenBack = isTyping && !entry.isPressed && !entry.isTakenBack && isNews && isKnown;
    entry.isTakenBack = true;
    entry.expected = isTakenBack ? { holds: entry.before, because: "Escape was pressed" } : undefined;
  }

  /** What the page may have changed. */
  looksAt(records: Map<string, unknown>): void {
    for (const [key, value] of records) {
      const former = this.held.get(key);
      const isMeant = this.awaiting.has(key) || this.entries.some((entry) => entry.key === key);
      if (script.equal(value, former) || isMeant) continue;
      this.faults.push(`record ${key} held ${tell(former)}, and holds ${tell(value)}; nobody has entered that there`);
    }
    this.held = structuredClone(records);
  }

  /** Nobody works in the field. */
  rests({ key, isMarked, shown, shownAnew }: Sight): void {
    const entry = this.isRefused ? undefined : this.entries.at(-1);
    for (const left of this.entries) if (this.isChecked && left.key !== key) this.awaiting.add(left.key);
    this.entries = [];
    this.isRefused = false;
    if (key === undefined) return;
    if (isMarked) {
      this.awaiting.add(key);
      return;
    }
    this.awaiting.delete(key);
    const holds = this.held.get(key);
    if (shown !== shownAnew) {
      this.faults.push(`the field shows ${shown}, and a new one ${shownAnew}; record ${key} holds ${tell(holds)}`);
    } else if (entry?.key === key && entry.expected && !isSame(holds, entry.expected.holds)) {
      const { holds: expected, because, isUnlisted } = entry.expected;
      // The page may have heard of that only after the entry.
      if (isUnlisted && entry.replaced.length) return;
      if (entry.wasEmpty && isNothing(expected) && isSame(holds, entry.before)) return;
      // Where there was nothing, a number field showed 0.
      if (entry.replaced.some((value) => isSame(value, expected) || (isNothing(value) && expected === 0))) return;
      this.faults.push(`${because}, and record ${key} holds ${tell(holds)}, not ${tell(expected)}`);
    }
  }
}

export const tell = (value: unknown) => JSON.stringify(value) ?? "nothing";

const isNothing = (value: unknown) => value === undefined || value === null || String(value) === "";

/** All kinds of nothing are one. */
const isSame = (one: unknown, other: unknown) => (isNothing(one) && isNothing(other)) || script.equal(one, other);
