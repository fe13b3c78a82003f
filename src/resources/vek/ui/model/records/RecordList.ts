import commonStart from "vek/ui/base/commonStart";
import type ClientModel from "../ClientModel";
import type { EntryKey } from "../ListBinding";
import type { Value } from "../types";
import findRecords, { type Missing } from "./findRecords";
import RecordContext from "./RecordContext";

type Contexts = (RecordContext | undefined)[];

interface Lost extends Missing {
  context: RecordContext;
  /** Stands for the record in whose list it was. */
  holder?: object;
}

const NONE: readonly unknown[] = [];
const FEW = 5;
/** So many that were gone before can still come back. */
const MOST_ABSENT = 1000;

/** The contexts of a list's entries. When the list has changed, each goes to where its record is now. */
export default class RecordList {
  key?: EntryKey;
  /** The entries as they were when the contexts were last brought in line. */
  private records: unknown[] = [];
  private contexts: Contexts = [];
  /** The entries before the list was emptied: often that happens just before it is loaded anew. */
  private former: readonly unknown[] = NONE;
  /** Stands for the record in which the list lies. */
  private holder?: object;
  private absent: (Omit<Lost, "context"> & { context: WeakRef<RecordContext> })[] = [];

  /** @param steps Lead to the list from the owner's record or, without an owner, from the model's root. */
  constructor(
    private readonly model: ClientModel,
    private readonly owner: RecordContext | undefined,
    private readonly steps: readonly string[],
  ) {}

  /** The context of the record that has this place now. */
  contextAt(index: number): RecordContext | undefined {
    return this.contextsAt([index])[0];
  }

  /** Leaves out indexes behind the list's end. */
  contextsAt(indexes: readonly number[]): RecordContext[] {
    const entries = this.read();
    const found: RecordContext[] = [];
    for (const index of indexes) {
      if (entries[index] !== this.records[index] || entries.length !== this.records.length) this.follow(entries);
      if (index >= entries.length) continue;
      this.contexts[index] ??= new RecordContext(this.model, this, index);
      found.push(this.contexts[index]);
    }
    return found;
  }

  /** The record, wherever it is now: the application may have changed the list, and not said so yet. */
  readAt(context: RecordContext): Value {
    const entries = this.read();
    if (entries[context._vPlace as number] !== this.records[context._vPlace as number]) this.follow(entries);
    return entries[context._vPlace as number];
  }

  pathOf(context: RecordContext): string {
    this.readAt(context);
    return [this.owner?.sPath ?? "", ...this.steps, context._vPlace].join("/");
  }

  /** To be called for a plain entry that is edited: it has nothing else by which it could be known again. */
  replace(index: number, value: unknown): void {
    if (index < this.records.length) this.records[index] = value;
  }

  /** Brings the contexts in line with the list, then those below them. */
  followAll(): void {
    this.follow(this.read());
    for (const context of this.contexts) {
      if (context?._mLists) for (const list of context._mLists.values()) list.followAll();
    }
  }

  private read(): readonly unknown[] {
    const start = this.owner ? this.owner._getRecord() : this.model._getRoot();
    return (start !== undefined && this.model._getEntriesIn(start, this.steps)) || NONE;
  }

  private follow(entries: readonly unknown[]): void {
    const { records: before, contexts: shown } = this;
    const start = commonStart(before, entries);
    if (start === before.length && start === entries.length) return;

    const contexts = shown.slice(0, start);
    contexts.length = entries.length;
    let end = entries.length;
    let beforeEnd = before.length;
    while (beforeEnd > start && end > start && before[beforeEnd - 1] === entries[end - 1]) {
      place(contexts, shown[--beforeEnd], --end);
    }
    const lost: Lost[] = [];
    for (let index = start; index < beforeEnd; index++) {
      const context = shown[index];
      if (!context) continue;
      if (index < end && before[index] === entries[index]) contexts[index] = context;
      else lost.push({ context, record: before[index], index, holder: this.holder });
    }
    const known = before.length ? before : this.former;
    this.former = entries.length ? NONE : known;
    this.records = entries.slice();
    this.contexts = contexts;
    const holderSteps = this.steps.slice(0, -1);
    if (holderSteps.length) this.holder = this.model._oRecords.keyOf([this.owner?.sPath, ...holderSteps].join("/"));
    const unplaced = lost.length > FEW ? lost : lost.filter((one) => !this.hasMoved(one, start, end));
    this.find(unplaced, known, start, end);
  }

  /** For few records, such as two that have changed places, it is quicker to look for one after the other. */
  private hasMoved({ context, record }: Lost, start: number, end: number): boolean {
    const index = record && typeof record === "object" ? this.records.indexOf(record, start) : -1;
    if (index < 0 || index >= end || this.contexts[index]) return false;
    place(this.contexts, context, index);
    return true;
  }

  /** Looks for records among the entries from `start` to `end` that have no context yet. */
  private find(lost: Lost[], before: readonly unknown[], start: number, end: number): void {
    const { absent, contexts, key, records: entries, model } = this;
    if (!lost.length && (!absent.length || start === end)) return;
    for (const { context: held, ...missing } of absent) {
      const context = held.deref();
      if (context) lost.push({ ...missing, context });
    }
    // Another record's entries may well have the same keys.
    for (const one of lost) one.hasCopies = one.holder === this.holder;
    const free: number[] = [];
    for (let index = start; index < end; index++) if (!contexts[index]) free.push(index);
    const membersOf = (record: unknown) => model._getMembersOf(record);
    const keyOf = key ? (record: unknown) => model._oRecords.valueIn(record, key) : undefined;
    const places = findRecords(lost, { before, entries, free, keyOf, membersOf });
    const gone = lost.filter(({ context }, at) => {
      place(contexts, context, places[at]);
      return places[at] < 0;
    });
    this.absent = (gone.length && entries.length ? this.reclaim(gone) : gone)
      .slice(0, Math.max(before.length, MOST_ABSENT))
      .map(({ context, ...missing }) => {
        context._vPlace = -context._iNumber;
        return { ...missing, context: new WeakRef(context) };
      });
  }

  /**
   * While two records change places one after the other, one of them is there twice for a moment; then its first context
   * counts. @returns Those that remain gone.
   */
  private reclaim(gone: Lost[]): Lost[] {
    const { contexts, records } = this;
    const wanted = new Map(gone.map((lost) => [lost.record, lost]));
    const rest = new Set(gone);
    for (let index = 0; index < records.length; index++) {
      const lost = wanted.get(records[index]);
      const occupant = contexts[index];
      if (!lost || typeof lost.record !== "object" || (occupant && occupant._iNumber < lost.context._iNumber)) continue;
      wanted.delete(lost.record);
      rest.delete(lost);
      place(contexts, lost.context, index);
      if (occupant) rest.add({ ...lost, context: occupant });
    }
    return [...rest];
  }
}

function place(contexts: Contexts, context: RecordContext | undefined, index: number): void {
  if (!context || index < 0) return;
  contexts[index] = context;
  context._vPlace = index;
}
