import type Input from "vek/m/Input";
import type { Backend, Stored } from "./backends";
import { FORMS, type Place, type Shown } from "./Page";
import type { Arrangement } from "./steps";
import touchyParts from "./touchyParts";

/** What is half typed, and where. */
interface Draft {
  place: Place;
  key: string;
  member: number;
  text: string;
  /** What stood there before. */
  former: string;
  /** That was an edit which had yet to be stored: entered again, it is sent again. */
  isUnsaved?: boolean;
}

/** What the type of the fields takes. */
export const LONGEST_TEXT = 12;

/** A record that the table shows twice may have a refused text in both rows. */
const TWINS: Partial<Record<Place, Place>> = { row: "repeated row", "repeated row": "row" };

/** A field of a record, wherever it is shown. */
const fieldOf = (key: string, member: number) => `field ${member + 1} of record ${key}`;

/**
 * What users may trust in, in its simplest form:
 * - a record shows what the service holds, with its unsaved edits on top;
 * - what is half typed stays in its field, or becomes an edit of its record as when the user leaves the field;
 * - what a field refuses stays in it until the edits are discarded, and goes nowhere else;
 * - a save takes what has been entered before, and nothing later;
 * - a save overwrites nobody else's entry that the user has neither seen nor been told of;
 * - a tick stays on its record, and the form shows the record that was opened.
 */
export default class Reference {
  readonly faults: string[] = [];
  draft?: Draft;
  private ticked = new Set<string>();
  private tickedLast?: string;
  /** The ticked records that were in none of the pages, so that their ticks may be lost. */
  private readonly passedOver = new Set<string>();
  private readonly edits = new Map<string, string>();
  /** Since the edits were discarded last. */
  private hasEmptied = false;
  /** The fields whose edits were sent at once, and may have been turned down. */
  private readonly doubtful = new Set<string>();
  /** By place and field. */
  private readonly refused = new Map<string, { text: string; former?: string }>();
  /** What is opened by its path has yet to be read. Until then the form may show what it showed last, or nothing. */
  private opened?: { key: string; path?: string; isAwaited: boolean; passed: string[]; wasShown?: boolean };
  /** By path: the records that it has led to since it was opened first. */
  private readonly ways = new Map<string, string[]>();
  /** A hidden form may have got what was awaited. */
  private shownLast: string[] = [];
  /** The records in the table when it was looked at last. */
  private rows: string[] = [];
  /** The records of others that the table has not shown yet. */
  private readonly unheardOf = new Set<string>();

  private stored = new Map<string, Stored>();
  /** The texts that each field has had at the service; the last is there now. */
  private readonly past = new Map<string, string[]>();
  /** What others have entered, and the user has yet to read: in its field as he is there, or in a message. */
  private readonly unseen = new Map<string, string>();
  /** What was typed into each field, also the beginnings of the words. */
  private readonly typed = new Map<string, Set<string>>();
  /** The texts that the app has had in hand when it saved. */
  private readonly toSave = new Map<string, Set<string>>();
  private readonly toDelete = new Set<string>();
  /** The records whose deletion waits for a save; false where the app may not have been told of the tick. */
  private readonly marked = new Map<string, boolean>();
  /** The records that the page has yet to hear are created, with their first texts. */
  private readonly drafts = new Map<string, { texts: string[]; isGivenUp: boolean }>();
  private readonly toCreate = new Set<string>();
  /** Those of which the service has only said that it has created them. */
  private readonly hidden = new Set<string>();
  /** Those of them that the page is looking for: rows show what is stored, and the form the draft with its edits. */
  private readonly sought = new Set<string>();
  private order?: Extract<Arrangement, { do: "sort" }>;
  private filter?: Extract<Arrangement, { do: "filter" }>;

  constructor(
    private readonly backend: Pick<
      Backend,
      | "hidesCreated"
      | "isTree"
      | "keepsDeletions"
      | "keepsLinks"
      | "overwrites"
      | "read"
      | "sendsAtOnce"
      | "service"
      | "typesOf"
    >,
  ) {
    this.takeStored(backend.read());
    this.unheardOf.clear();
  }

  // The user

  types(draft: Draft): void {
    const field = fieldOf(draft.key, draft.member);
    if (!this.draft) this.sees(field, draft.former);
    const { former, isUnsaved } = this.draft ?? { ...draft, isUnsaved: this.edits.get(field) === draft.former };
    // Who types what stands there has typed nothing, unless it has yet to be stored.
    if (!this.draft && draft.text === former && !isUnsaved) return;
    this.draft = { ...draft, former, isUnsaved };
    const typed = entryOf(this.typed, field, () => new Set());
    for (let length = 0; length <= draft.text.length; length++) typed.add(draft.text.slice(0, length));
  }

  /** What was half typed is an edit now, unless the field refuses it. */
  commits(): void {
    const { draft } = this;
    this.draft = undefined;
    if (!draft || (draft.text === draft.former && !draft.isUnsaved)) return;
    const field = fieldOf(draft.key, draft.member);
    if (this.isTooLong(draft.text, draft.member)) {
      const place = `${draft.place}: ${field}`;
      this.refused.set(place, { text: draft.text, former: this.refused.get(place)?.former ?? draft.former });
      return;
    }
    // Who types on in a record that was given up wants it after all, as it stands there.
    const created = this.drafts.get(draft.key);
    if (created?.isGivenUp) this.creates(draft.key, created.texts);
    // The app may have stored it already.
    if (this.past.get(field)?.at(-1) !== draft.text) this.edits.set(field, draft.text);
    this.doubtful.delete(field);
    this.hasEmptied ||= !draft.text;
    for (const place of ["row", "repeated row", ...FORMS]) {
      const refused = this.refused.get(`${place}: ${field}`);
      // The same again may be no news elsewhere.
      if (refused && place !== draft.place && draft.text === draft.former) refused.former = undefined;
      else this.refused.delete(`${place}: ${field}`);
    }
  }

  /** @param path Of the record that it is opened by, if that is not a row. */
  opens(key: string, path?: string): void {
    const isAwaited = path !== undefined;
    const known = isAwaited ? entryOf(this.ways, path, () => []) : [];
    this.opened = { key, path, isAwaited, passed: this.backend.keepsLinks ? [...known] : [] };
    known.push(key);
  }

  /** The path leads to another record from now on. An answer may be on its way that does not know of it. */
  redirects(path: string, key: string): void {
    this.ways.get(path)?.push(key);
    if (this.opened?.path !== path) return;
    const passed = [...this.opened.passed, this.opened.key];
    // What is shown already can't tell that the path has been followed anew.
    this.opened = { key, path, isAwaited: true, passed, wasShown: this.shownLast.includes(key) };
  }

  /** Whether the form is to show the record, which may have yet to be read. */
  awaits(key: string): boolean {
    return this.opened?.key === key && this.opened.isAwaited;
  }

  ticks(key: string, isTicked: boolean): void {
    if (isTicked) this.ticked.add(key);
    else this.ticked.delete(key);
    if (isTicked) this.tickedLast = key;
  }

  /** With Shift. A range begins where something was ticked last, unless that is ticked no more. */
  ticksTo(key: string, rows: string[]): void {
    const start = rows.indexOf(this.ticked.has(this.tickedLast ?? "") ? (this.tickedLast as string) : key);
    const [first, last] = [start < 0 ? rows.indexOf(key) : start, rows.indexOf(key)].sort((one, other) => one - other);
    for (const each of [...rows.slice(first, last + 1), key]) this.ticks(each, true);
  }

  // The app

  /** A form that is only hidden keeps what it has refused. */
  closes(isForGood: boolean): void {
    if (this.draft && !this.draft.place.endsWith("row")) this.commits();
    if (this.opened?.isAwaited) this.shownLast.push(this.opened.key, ...this.opened.passed);
    this.opened = undefined;
    if (!isForGood) return;
    this.shownLast = [];
    for (const place of this.refused.keys()) if (place.includes("form:")) this.refused.delete(place);
  }

  creates(key: string, texts: string[]): void {
    this.drafts.set(key, { texts, isGivenUp: false });
    for (const [member, text] of texts.entries()) {
      const field = fieldOf(key, member);
      this.edits.set(field, text);
      entryOf(this.typed, field, () => new Set()).add(text);
    }
  }

  saves(): void {
    for (const [key, { isGivenUp }] of this.drafts) if (!isGivenUp) this.toCreate.add(key);
    for (const [field, text] of this.edits) entryOf(this.toSave, field, () => new Set()).add(text);
    for (const key of this.marked.keys()) this.toDelete.add(key);
  }

  /** Client models have nothing to go back to. */
  discards(): void {
    if (this.draft && this.drafts.has(this.draft.key)) this.commits();
    this.hasEmptied = false;
    this.edits.clear();
    for (const key of this.marked.keys()) this.toDelete.delete(key);
    this.marked.clear();
    for (const draft of this.drafts.values()) draft.isGivenUp = true;
    if (this.backend.service) this.refused.clear();
  }

  arranges(step: Arrangement): void {
    if (step.do === "sort") this.order = step;
    else this.filter = step;
  }

  get arrangement(): Arrangement[] {
    return [this.order, this.filter].filter((step) => step !== undefined);
  }

  /** @param given The keys of the records that the app is told are ticked; nothing while the selection is about to end. */
  deletesTicked(given?: string[]): void {
    for (const key of this.ticked) this.deletes(key, given?.includes(key));
    for (const key of this.ticked) {
      if (given && this.stored.has(key) && !given.includes(key) && !this.passedOver.has(key))
        this.faults.push(`record ${key} is ticked, and the app is not told`);
    }
  }

  /** @param given The key of the record that the app is about to delete. */
  deletesAsked(key: string, given?: string): void {
    this.deletes(key, given === key);
    if (given !== key && (given || this.stored.has(key)))
      this.faults.push(`the user was asked whether to delete record ${key}, and the app deletes ${given ?? "none"}`);
  }

  private deletes(key: string, isCertain = false): void {
    if (this.backend.keepsDeletions) this.marked.set(key, isCertain);
    else this.toDelete.add(key);
  }

  // The service

  /** Somebody else has changed the data. */
  takeStored(records: Stored[]): void {
    for (const { key } of records) if (!this.stored.has(key)) this.unheardOf.add(key);
    this.stored = new Map(records.map((record) => [record.key, record]));
    for (const { key, texts } of records) {
      for (const [member, text] of texts.entries()) {
        const past = entryOf(this.past, fieldOf(key, member), () => []);
        if (past.at(-1) !== text) past.push(text);
      }
    }
  }

  /** Somebody else has written into a field. */
  getsFromOthers(key: string, member: number, text: string): void {
    const { service, isTree, overwrites } = this.backend;
    if (service && !isTree && !overwrites) this.unseen.set(fieldOf(key, member), text);
  }

  private sees(field: string, text: string): void {
    if (this.unseen.get(field) === text) this.unseen.delete(field);
  }

  /** A field with an edit says what that would replace, to whoever is there. */
  readsMark({ id }: HTMLInputElement): void {
    this.reads((vek.ui.getCore().byId(id.replace(/-inner$/, "")) as Input).getValueStateText());
  }

  private readsMessages(): void {
    const messages = vek.ui.getCore().getMessageManager().getMessageModel().getData();
    for (const { message = "" } of messages) this.reads(message);
    if (!this.backend.sendsAtOnce) return;
    // What leaves at once is turned down for what it would replace, and then given up by a refresh.
    for (const field of this.edits.keys()) {
      const text = `“${this.past.get(field)?.at(-1)}”`;
      if (messages.some(({ message = "" }) => message.includes(text))) this.doubtful.add(field);
    }
  }

  /** Words that may name what others have entered. */
  reads(words: string): void {
    for (const [field, text] of this.unseen) if (words.includes(`“${text}”`)) this.unseen.delete(field);
  }

  hearsOfFailure(): void {
    if (this.backend.sendsAtOnce) for (const field of this.edits.keys()) this.doubtful.add(field);
  }

  /** The page may have changed the data. @returns What it means that the page hears of it. */
  takeWrites(records: Stored[]): () => void {
    const written: [field: string, text: string][] = [];
    const created: string[] = [];
    const deleted = new Set(this.stored.keys());
    for (const { key, texts, version } of records) {
      deleted.delete(key);
      const before = this.stored.get(key);
      if (!before) created.push(key);
      if (!before && !this.toCreate.delete(key)) this.faults.push(`record ${key} was created, and not asked for`);
      if (before && version === before.version && String(texts) === String(before.texts)) continue;
      for (const [member, text] of texts.entries()) {
        const field = fieldOf(key, member);
        written.push([field, text]);
        if (text === before?.texts[member]) continue;
        if (before && this.unseen.get(field) === before.texts[member])
          this.faults.push(`"${text}" has overwritten in ${field} what somebody else has entered, unseen`);
        if (this.isTooLong(text, member)) this.faults.push(`"${text}" was refused, and saved in ${field} all the same`);
        if (!this.typed.get(field)?.has(text)) {
          this.faults.push(`"${text}" was saved in ${field}; it ${this.originOf(text)}`);
        }
        const waits = this.backend.service && !this.backend.sendsAtOnce;
        if (waits && !this.toSave.get(field)?.has(text))
          this.faults.push(`"${text}" was saved in ${field}, and the app had not asked for that`);
      }
    }
    for (const key of deleted)
      if (!this.toDelete.has(key)) this.faults.push(`record ${key} was deleted, and not ticked`);
    this.takeStored(records);
    return () => {
      for (const key of created) {
        this.drafts.delete(key);
        if (!this.backend.hidesCreated) continue;
        this.hidden.add(key);
        this.sought.add(key);
      }
      for (const [field, text] of written) if (this.edits.get(field) === text) this.edits.delete(field);
      for (const key of deleted) {
        this.ticked.delete(key);
        this.marked.delete(key);
        for (const member of [0, 1]) this.edits.delete(fieldOf(key, member));
      }
    };
  }

  // The page

  /** No request is under way any more. */
  endsSearches(): void {
    this.sought.clear();
  }

  /** What a form shows for a moment can come back while the next record is read. */
  glances(forms: Shown[]): void {
    this.shownLast.push(...forms.flatMap(({ key }) => key || []));
  }

  /**
   * @param isUpToDate Whether the page has read all data since they changed.
   * @param isUnticking Whether the selection is about to end.
   */
  check(page: Shown[], { isUpToDate = false, isUnticking = false }): void {
    const rows = page.filter(({ place }) => place === "row").map(({ key }) => key);
    this.rows = rows;
    const listed = this.listed();
    for (const key of rows) this.unheardOf.delete(key);
    if (!rows.length && listed.some((key) => isUpToDate || !this.unheardOf.has(key)))
      this.faults.push("the table is empty");
    // Records whose texts are equal, which only emptied ones are, can stand in any order.
    const ranksOf = (keys: string[]) =>
      keys.map((key) => (this.order ? this.stored.get(key)?.texts[this.order.member] : key)).join();
    if (isUpToDate && !this.backend.isTree && !ranksOf(listed).includes(ranksOf(rows)))
      this.faults.push(`the table shows ${rows}, not ${listed}`);

    const { opened } = this;
    const forms = FORMS.map((form) => page.find(({ place }) => place === form)?.key);
    if (opened && ((forms.every((key) => key === opened.key) && !opened.wasShown) || isUpToDate))
      opened.isAwaited = false;
    const isMissing = opened && this.stored.has(opened.key) && (isUpToDate || !opened.path);
    const possible = opened?.isAwaited ? [opened.key, ...this.shownLast, ...opened.passed] : [opened?.key];
    for (const [index, key] of forms.entries()) {
      if (key ? !possible.includes(key) : isMissing)
        this.faults.push(`the ${FORMS[index]} shows record ${key}, not ${opened?.key}`);
    }
    if (forms.some(Boolean)) this.shownLast = forms.filter((key) => key !== undefined);

    this.followRefused(page);
    this.readsMessages();
    for (const { place, key, fields, isTicked, touchyText } of page) {
      if (place === "row" && this.passedOver.delete(key) && !isTicked) this.ticked.delete(key);
      if (place.endsWith("row") && isTicked !== this.ticked.has(key) && !isUnticking) {
        this.faults.push(`record ${key} is ${isTicked ? "" : "not "}ticked`);
      }
      for (const [member, { value }] of fields.entries()) {
        if (fields[member] === document.activeElement) this.readsMark(fields[member]);
        // A refresh reads the rows, but perhaps not a record that has only been opened from them.
        if (this.mayShow(place, key, member, value, isUpToDate && (rows.includes(key) || !!opened?.path))) continue;
        const field = fieldOf(key, member);
        this.faults.push(`${field} shows "${value}" in the ${place}; it ${this.originOf(value)}`);
      }
      const [first] = fields;
      if (first && !this.isOnlyEntered(place, key) && touchyText !== touchyParts.textFor(first.value))
        this.faults.push(`beside "${first.value}", record ${key} has "${touchyText}" in the ${place}`);
    }
  }

  /** The rows of a record that stands twice can change places, and one takes a refused text over when the other goes. */
  private followRefused(page: Shown[]): void {
    for (const { place, key, fields } of page) {
      for (const [member, { value }] of fields.entries()) {
        const [here, there] = [place, TWINS[place]].map((each) => `${each}: ${fieldOf(key, member)}`);
        const refused = this.refused.get(there);
        if (!refused || value !== refused.text || this.refused.has(here)) continue;
        this.refused.delete(there);
        this.refused.set(here, refused);
      }
    }
  }

  /** @param keys Of all rows that the list has, empty where one has yet to be read. What a filter hides isn't passed over. */
  findsRows(keys: string[]): void {
    if (keys.includes("")) return;
    const listed = this.listed();
    for (const key of this.ticked) if (listed.includes(key) && !keys.includes(key)) this.passedOver.add(key);
  }

  /** After saving, and reading anew. */
  checkSaved(hasPendingChanges: boolean): void {
    const kept = [...this.marked].flatMap(([key, isCertain]) => (isCertain && this.stored.has(key) ? key : []));
    if (hasPendingChanges && !this.edits.size && !kept.length)
      this.faults.push("the model has changes that nobody made");
    const drafts = [...this.drafts].filter(([, { isGivenUp }]) => !isGivenUp).map(([key]) => key);
    const keys = [...this.edits.keys()].map((field) => field.split(" ").at(-1) as string);
    // An edit of a record that somebody else has deleted can only be discarded, and holds up all others.
    if (keys.some((key) => !this.stored.has(key) && !drafts.includes(key))) return;
    // One that the table does not show can wait for the record to be read again.
    if (hasPendingChanges && !keys.every((key) => this.rows.includes(key) || drafts.includes(key))) return;
    // The service takes no empty names, and of a save that contains one it takes nothing.
    if (this.hasEmptied) return;
    // Nor does it create a record again whose answer was lost. Once others have changed that, nobody knows it by its texts.
    if ([...drafts, ...this.hidden].some((key) => this.stored.has(key) && this.isChanged(key))) return;
    for (const key of drafts) if (!this.stored.has(key)) this.faults.push(`record ${key} was never created`);
    for (const key of kept) this.faults.push(`record ${key} was never deleted`);
    for (const [field, text] of this.edits) {
      if (!this.doubtful.has(field) && !this.past.get(field)?.includes(text))
        this.faults.push(`"${text}" was never saved in ${field}`);
    }
  }

  /** Whether the record's first field has what the model has not. */
  private isOnlyEntered(place: Place, key: string): boolean {
    const { draft } = this;
    const isDraft = draft?.place === place && draft.key === key && draft.member === 0;
    return isDraft || [place, TWINS[place]].some((each) => this.refused.has(`${each}: ${fieldOf(key, 0)}`));
  }

  private isTooLong(text: string, member: number): boolean {
    return text.length > LONGEST_TEXT && member !== this.backend.typesOf?.unlimited;
  }

  private isChanged(key: string): boolean {
    return [0, 1].some((member) => (this.past.get(fieldOf(key, member)) ?? []).length > 1);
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
    // So can what is created, while the page has not heard of that.
    const created = this.drafts.get(key);
    const isLost = this.sought.has(key) || (this.hidden.has(key) && this.isChanged(key));
    if (isLost || (this.stored.has(key) ? created : created?.isGivenUp !== false))
      return past.includes(text) || Boolean(this.typed.get(field)?.has(text));

    const refused = this.refused.get(`${place}: ${field}`);
    if (text === refused?.text) return true;
    if (text === this.refused.get(`${TWINS[place]}: ${field}`)?.text) return true;
    this.refused.delete(`${place}: ${field}`);
    // A refused text stays until there is news of the field.
    if (text === refused?.former) return false;
    const edit = this.edits.get(field);
    if (edit !== undefined && !this.doubtful.has(field)) {
      // One that was stored, though the answer was lost, may have been read since, and what others have made of it.
      const isReplaced = past.includes(edit) && past.lastIndexOf(text) > past.lastIndexOf(edit);
      return text === edit || isReplaced;
    }
    // What is on show here has yet to hear of the edit, or that it was turned down.
    if ((edit !== undefined || this.backend.sendsAtOnce) && !isUpToDate && this.typed.get(field)?.has(text))
      return true;
    return isUpToDate ? text === past.at(-1) : past.includes(text);
  }

  /** The keys that the table asks the service for. */
  private listed(): string[] {
    const { filter, order } = this;
    const records = [...this.stored.values()].filter(({ key, above }) => (above ?? key) > (filter?.above ?? ""));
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
