import type { Stored } from "./backends";
import type { Place, Shown } from "./Page";
import type { Arrangement } from "./steps";

/** What is half typed, and where. */
interface Draft {
  place: Place;
  key: string;
  member: number;
  text: string;
  /** What stood there before. */
  former: string;
}

/** What the type of the fields takes. */
export const LONGEST_TEXT = 12;

/** A field of a record, wherever it is shown. */
const fieldOf = (key: string, member: number) => `field ${member + 1} of record ${key}`;

/**
 * What users may trust in, in its simplest form:
 * - a record shows what the service holds, with its unsaved edits on top;
 * - what is half typed stays in its field, or becomes an edit of its record as when the user leaves the field;
 * - what a field refuses stays in it, and goes nowhere else;
 * - a tick stays on its record, and the form shows the record that was opened.
 */
export default class Reference {
  readonly faults: string[] = [];
  draft?: Draft;
  private ticked = new Set<string>();
  private readonly edits = new Map<string, string>();
  /** By place and field. */
  private readonly refused = new Map<string, Pick<Draft, "text" | "former">>();
  private opened?: string;

  private stored = new Map<string, Stored>();
  /** The texts that each field has had at the service; the last is there now. */
  private readonly past = new Map<string, string[]>();
  /** What was typed into each field, also the beginnings of the words. */
  private readonly typed = new Map<string, Set<string>>();
  private readonly toDelete = new Set<string>();
  private order?: Extract<Arrangement, { do: "sort" }>;
  private filter?: Extract<Arrangement, { do: "filter" }>;

  constructor(records: Stored[]) {
    this.takeStored(records);
  }

  // The user

  types(draft: Draft): void {
    this.draft = { ...draft, former: this.draft?.former ?? draft.former };
    const typed = entryOf(this.typed, fieldOf(draft.key, draft.member), () => new Set());
    for (let length = 0; length <= draft.text.length; length++) typed.add(draft.text.slice(0, length));
  }

  /** What was half typed is an edit now, unless the field refuses it. */
  commits(): void {
    const { draft } = this;
    if (!draft) return;
    this.draft = undefined;
    const field = fieldOf(draft.key, draft.member);
    if (draft.text.length > LONGEST_TEXT) {
      const place = `${draft.place}: ${field}`;
      this.refused.set(place, { text: draft.text, former: this.refused.get(place)?.former ?? draft.former });
      return;
    }
    this.edits.set(field, draft.text);
    for (const place of ["row", "form"]) this.refused.delete(`${place}: ${field}`);
  }

  opens(key: string): void {
    this.opened = key;
  }

  ticks(key: string, isTicked: boolean): void {
    if (isTicked) this.ticked.add(key);
    else this.ticked.delete(key);
  }

  // The app

  discards(): void {
    this.edits.clear();
  }

  arranges(step: Arrangement): void {
    if (step.do === "sort") this.order = step;
    else this.filter = step;
  }

  get arrangement(): Arrangement[] {
    return [this.order, this.filter].filter((step) => step !== undefined);
  }

  deletesTicked(): void {
    for (const key of this.ticked) this.toDelete.add(key);
  }

  // The service

  /** Somebody else has changed the data. */
  takeStored(records: Stored[]): void {
    this.stored = new Map(records.map((record) => [record.key, record]));
    for (const { key, texts } of records) {
      for (const [member, text] of texts.entries()) {
        const past = entryOf(this.past, fieldOf(key, member), () => []);
        if (past.at(-1) !== text) past.push(text);
      }
    }
  }

  /** The page may have changed the data. @returns What it means that the page hears of it. */
  takeWrites(records: Stored[]): () => void {
    const written: [field: string, text: string][] = [];
    const deleted = new Set(this.stored.keys());
    for (const { key, texts, version } of records) {
      deleted.delete(key);
      const before = this.stored.get(key);
      if (!before) this.faults.push(`record ${key} was created by the page`);
      if (!before || (version === before.version && String(texts) === String(before.texts))) continue;
      for (const [member, text] of texts.entries()) {
        const field = fieldOf(key, member);
        written.push([field, text]);
        if (text === before.texts[member]) continue;
        if (text.length > LONGEST_TEXT) this.faults.push(`"${text}" was refused, and saved in ${field} all the same`);
        if (!this.typed.get(field)?.has(text)) {
          this.faults.push(`"${text}" was saved in ${field}; it ${this.originOf(text)}`);
        }
      }
    }
    for (const key of deleted)
      if (!this.toDelete.has(key)) this.faults.push(`record ${key} was deleted, and not ticked`);
    this.takeStored(records);
    return () => {
      for (const [field, text] of written) if (this.edits.get(field) === text) this.edits.delete(field);
      for (const key of deleted) {
        this.ticked.delete(key);
        for (const member of [0, 1]) this.edits.delete(fieldOf(key, member));
      }
    };
  }

  // The page

  /**
   * @param isUpToDate Whether the page has read all data since they changed.
   * @param isUnticking Whether the selection is about to end.
   */
  check(page: Shown[], { isUpToDate = false, isUnticking = false }): void {
    const rows = page.filter(({ place }) => place === "row").map(({ key }) => key);
    const listed = this.listed();
    if (!rows.length && listed.length) this.faults.push("the table is empty");
    if (isUpToDate && !`${listed}`.includes(`${rows}`)) this.faults.push(`the table shows ${rows}, not ${listed}`);

    const form = page.find(({ place }) => place === "form")?.key;
    if (form !== this.opened && (form || this.stored.has(this.opened as string))) {
      this.faults.push(`the form shows record ${form}, not ${this.opened}`);
    }

    for (const { place, key, fields, isTicked } of page) {
      if (place === "row" && isTicked !== this.ticked.has(key) && !isUnticking) {
        this.faults.push(`record ${key} is ${isTicked ? "" : "not "}ticked`);
      }
      for (const [member, { value }] of fields.entries()) {
        // A refresh reads the rows, but perhaps not a record that has only been opened from them.
        if (this.mayShow(place, key, member, value, isUpToDate && listed.includes(key))) continue;
        const field = fieldOf(key, member);
        this.faults.push(`${field} shows "${value}" in the ${place}; it ${this.originOf(value)}`);
      }
    }
  }

  /** After saving, and reading anew. */
  checkSaved(hasPendingChanges: boolean): void {
    if (hasPendingChanges && !this.edits.size) this.faults.push("the model has changes that nobody made");
    const keys = [...this.edits.keys()].map((field) => field.split(" ").at(-1) as string);
    // An edit of a record that somebody else has deleted can only be discarded, and holds up all others.
    if (keys.some((key) => !this.stored.has(key))) return;
    // One that the table does not list can wait for the record to be read again.
    if (hasPendingChanges && !keys.every((key) => this.listed().includes(key))) return;
    for (const [field, text] of this.edits) {
      if (this.past.get(field)?.at(-1) !== text) this.faults.push(`"${text}" was never saved in ${field}`);
    }
  }

  /** A new order or filter has ended the selection, but for what was ticked since. */
  keepsTicks(keys: Set<string>): void {
    this.ticked = new Set([...this.ticked].filter((key) => keys.has(key)));
  }

  private mayShow(place: Place, key: string, member: number, text: string, isUpToDate: boolean): boolean {
    const { draft } = this;
    if (draft?.place === place && draft.key === key && draft.member === member) return text === draft.text;

    const field = fieldOf(key, member);
    const past = this.past.get(field) ?? [];
    // What others have deleted can be edited until the page hears of it. The save tells, and may end the edit.
    if (!this.stored.has(key)) return past.includes(text) || Boolean(this.typed.get(field)?.has(text));

    const refused = this.refused.get(`${place}: ${field}`);
    if (text === refused?.text) return true;
    this.refused.delete(`${place}: ${field}`);
    // A refused text stays until there is news of the field.
    if (text === refused?.former) return false;
    const edit = this.edits.get(field);
    if (edit !== undefined) return text === edit;
    return isUpToDate ? text === past.at(-1) : past.includes(text);
  }

  /** The keys that the table asks the service for. */
  private listed(): string[] {
    const { filter, order } = this;
    const records = [...this.stored.values()].filter(({ key }) => key > (filter?.above ?? ""));
    if (order) {
      const { member, descending } = order;
      records.sort((a, b) => (a.texts[member] < b.texts[member] ? -1 : 1) * (descending ? -1 : 1));
    }
    return records.map(({ key }) => key);
  }

  private originOf(text: string): string {
    const typed = [...this.typed].filter(([, texts]) => texts.has(text)).map(([field]) => `was typed into ${field}`);
    const stored = [...this.past].filter(([, texts]) => texts.includes(text)).map(([field]) => `was saved in ${field}`);
    return [...typed, ...stored].join(" and ") || "comes from nowhere";
  }
}

function entryOf<Key, Value>(map: Map<Key, Value>, key: Key, create: () => Value): Value {
  const value = map.get(key) ?? create();
  map.set(key, value);
  return value;
}
