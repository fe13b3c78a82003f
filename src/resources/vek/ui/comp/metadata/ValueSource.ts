import comparable from "vek/ui/core/format/comparable";
import usualWidth from "vek/ui/core/format/usualWidth";
import type Filter from "vek/ui/model/Filter";
import type { RequestError } from "vek/ui/model/odata/client/records";
import ODataUtils from "vek/ui/model/odata/ODataUtils";
import UnansweredReads from "vek/ui/model/odata/UnansweredReads";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ParseException from "vek/ui/model/ParseException";
import strings from "vek.util.strings";
import getText from "../getText";
import type { Description } from "./describeProperty";
import KnownEntries, { type Choice, type ListedValue } from "./KnownEntries";
import ListReader, { type Found } from "./ListReader";
import plainText from "./plainText";
import typedValue from "./typedValue";
import type { Link, ValueList } from "./valueListOf";

/** Each becomes a condition of its own, and a request has room for so many. */
const MOST_FITTING = 50;
const MOST_ASKED = 25;

/** Reads the entries of a value list. A list that fits one answer is read once, and searched here. */
export default class ValueSource {
  private entries?: KnownEntries;
  private readonly reader: ListReader;
  /** What is asked for at the same time shares questions. */
  private texts?: { known: KnownEntries; all: Set<string>; answer: Promise<void> };

  /** @param restrict What other values of the record ask of a list's entry, for each link that narrows the list. */
  constructor(
    private readonly model: ODataModel,
    private readonly list: ValueList,
    private readonly description: Description,
    private readonly restrict: (link: Link) => Filter | undefined = () => undefined,
  ) {
    this.reader = new ListReader(model, list, description);
  }

  get isFixed(): boolean {
    return this.list.isFixed;
  }

  /** Then only its entries are values. Otherwise the list suggests some, and others are possible. */
  get hasNames(): boolean {
    return this.isFixed || Boolean(this.list.textPath);
  }

  /** Whether the list has other entries now than those that have been read. */
  get isOutdated(): boolean {
    return this.entries !== undefined && this.entries.restriction !== this.writeRestriction();
  }

  /** The next question for the whole list reads it anew: others may have changed it. */
  renew(): void {
    this.known.first = undefined;
  }

  async find(search = ""): Promise<Found<ListedValue>> {
    const { known } = this;
    known.first ??= this.readFirst(known).catch((error) => {
      known.first = undefined;
      throw error;
    });
    const found = await known.first.finally(() => {
      known.hasEnded = true;
    });
    const wanted = comparable(search.trim());
    if (!wanted) return found;
    const widths = new Set([search.trim(), usualWidth(search.trim())]);
    if (!known.isComplete) return this.reader.ask(known, "contains", [...widths]);
    return {
      entries: found.entries.filter((entry) => textsOf(entry).some((text) => comparable(text).includes(wanted))),
    };
  }

  /** Whether a read has ended, also by failing, without an entry for the value. */
  lacks(value: string): boolean {
    return this.known.hasEnded && !this.knows(value);
  }

  knows(value: string): boolean {
    return this.known.ofValue(value).length > 0;
  }

  get(key: string): ListedValue | undefined {
    return this.known.get(key);
  }

  /** Of the entries with this value. The value itself if none are known. */
  keysOf(value: string): string[] {
    const keys = this.known.ofValue(value).map(({ key }) => key);
    return keys.length ? keys : [value];
  }

  /** Also of an entry that the list has no more. */
  valueOf(key: string): string {
    return this.list.links.length && key.startsWith("[") ? JSON.parse(key)[0] : key;
  }

  /** Nothing as long as several entries have it. */
  entryOf(value: string): ListedValue | undefined {
    const [entry, other] = this.known.ofValue(value);
    return other ? undefined : entry;
  }

  /** Reads the names of these values, of which several entries may give one each. */
  async learn(values: string[]): Promise<void> {
    const { known } = this;
    if (this.isFixed) await this.find();
    const isKnown = (value: string) => known.isWhole(value) || (!this.hasShared && known.ofValue(value).length > 0);
    const unknown = known.isComplete ? [] : values.filter((value) => value && !isKnown(value));
    await inPortions(unknown, async (some) => {
      let found: Found<ListedValue> | undefined = await this.reader.readValues(known, some);
      while (found) found = await found.next?.();
      known.noteWhole(some);
    });
  }

  /** The same for a field that shows them. What could not be read is read again once the service can be reached. */
  follow(values: string[], onTexts: () => void): void {
    const { unanswered } = this.model._oHelpers;
    const repeat = () => this.follow(values, onTexts);
    this.learn(values)
      .then(
        () => unanswered.forget(this),
        (failure: RequestError) => {
          if (UnansweredReads.isMeant(failure)) unanswered.note(this, failure.statusCode ?? 0, repeat);
        },
      )
      .then(onTexts);
  }

  /** Whether several entries can have one value, such as an account that each company names in its own way. */
  private get hasShared(): boolean {
    return this.list.links.length > 0;
  }

  /** The entry's name, or the value itself as long as that is not known. */
  textOf(value: string): string {
    const entry = this.entryOf(value);
    return entry ? this.known.textOf(entry) : (this.nameOf(value) ?? this.show(value));
  }

  /** Nothing for an entry that has no name beside its key, or has not been read. */
  nameOf(value: string): string | undefined {
    return this.known.nameOf(value);
  }

  /** A value as users see it. */
  show(value: string): string {
    return typedValue.show(value, this.description);
  }

  /**
   * What a user has typed: a key, or the name of one entry. Nothing for a text that is neither; one that several entries
   * have is refused with a `ParseException`. Where the service must be asked, the answer comes later.
   */
  understand(typed: string): ListedValue | undefined | Promise<ListedValue | undefined> {
    const { known } = this;
    const text = typed.trim();
    const findShown = () => known.shownAs(text) ?? known.shownAs(this.tidy(text));
    const find = () => findShown() ?? this.choose(known, text);
    // What an entry brings along may have changed since it was read.
    if (this.bringsValues) return this.askFor(known, text).then(find);
    if (!this.hasNames) return find();
    return (
      findShown() ?? (known.isComplete ? this.choose(known, text) : undefined) ?? this.askFor(known, text).then(find)
    );
  }

  /** What a chosen entry brings along may have changed since it was read, too. */
  renewed(entry: ListedValue): ListedValue | Promise<ListedValue> {
    const { known } = this;
    if (!this.bringsValues) return entry;
    return this.askFor(known, entry.shownKey ?? entry.value).then(() => known.get(entry.key) ?? entry);
  }

  private get bringsValues(): boolean {
    return this.list.links.some(({ isWritten }) => isWritten);
  }

  /** The same for a condition on the value alone, whichever of its entries is named. All their names are known then. */
  understandValue(typed: string): string | undefined | Promise<string | undefined> {
    const { known } = this;
    if (!this.hasShared || !this.hasNames) {
      const entry = this.understand(typed);
      return entry instanceof Promise ? entry.then((one) => one?.value) : entry?.value;
    }
    const text = typed.trim();
    const find = () => known.shownAs(text)?.value ?? known.chooseValue(text) ?? known.chooseValue(this.tidy(text));
    const learn = async (value: string | undefined) => {
      if (value !== undefined) await this.learn([value]).catch(fail);
      return value;
    };
    return (known.isComplete ? find() : undefined) ?? this.askFor(known, text).then(() => learn(find()));
  }

  /** The values of all entries that fit a pattern such as "Ste*". None if it fits keys alone, and can stand for them. */
  async valuesLike(pattern: string): Promise<string[]> {
    const parts = pattern.trim().split("*");
    const search = parts.reduce((one, other) => (other.length > one.length ? other : one));
    const form = new RegExp(`^${parts.map(strings.escapeRegExp).join(".*")}$`, "isu");
    const fitting: ListedValue[] = [];
    const isNamed = () => fitting.some(({ name }) => name && form.test(name));
    let found: Found<ListedValue> | undefined = search ? await this.find(search).catch(fail) : undefined;
    while (found) {
      fitting.push(...found.entries.filter((entry) => textsOf(entry).some((text) => form.test(text))));
      if (fitting.length > MOST_FITTING) {
        if (isNamed()) throw new ParseException(getText("CHOOSE_FROM_LIST"));
        return [];
      }
      found = await found.next?.().catch(fail);
    }
    if (!isNamed()) return [];
    const values = [...new Set(fitting.map(({ value }) => value))];
    if (this.hasShared) await this.learn(values).catch(fail);
    return values;
  }

  /** Those of another record, or of another choice there, are not among them. */
  private get known(): KnownEntries {
    const restriction = this.writeRestriction();
    if (this.entries?.restriction !== restriction) this.entries = new KnownEntries(restriction);
    return this.entries;
  }

  private writeRestriction(): string {
    const { links, constants, entitySet } = this.list;
    const filters = links.flatMap((link) => (link.narrows && this.restrict(link)) || []);
    const type = this.model.oMetadata._getEntityTypeByPath(`/${entitySet}`);
    // Each for itself, since filters of several values would be alternatives.
    const given = filters.map((filter) => ODataUtils._createFilterParams([filter], this.model.oMetadata, type) ?? "");
    const fixed = constants.map(([path, value]) => this.reader.compare(path, value));
    return [...fixed, ...given.filter(Boolean).map(decodeURIComponent)].join(" and ");
  }

  /** A number as the field itself would write it. */
  private tidy(text: string): string {
    const value = this.description.kind === "text" ? undefined : typedValue.read(this.description, text);
    return value === undefined ? text : this.show(plainText.write(value, this.description));
  }

  private choose(known: KnownEntries, text: string): ListedValue | undefined {
    return known.choose(text) ?? known.choose(this.tidy(text));
  }

  /** Also where all entries seem to be known: some may have been added. */
  private async askFor(known: KnownEntries, text: string): Promise<void> {
    if (this.texts?.known !== known) {
      const all = new Set<string>();
      const answer = Promise.resolve().then(() => {
        if (this.texts?.all === all) this.texts = undefined;
        return this.readAll(known, [...all]);
      });
      this.texts = { known, all, answer };
    }
    this.texts.all.add(text);
    await this.texts.answer.catch(fail);
  }

  private async readAll(known: KnownEntries, texts: string[]): Promise<void> {
    known.first = undefined;
    if (this.isFixed) await this.find();
    else
      await inPortions(texts, async (some) => {
        let found: Found<ListedValue> | undefined = await this.reader.ask(known, "is", some);
        while (found) found = await found.next?.();
      });
  }

  /** A short list must be complete to be one. */
  private async readFirst(known: KnownEntries): Promise<Found<ListedValue>> {
    let found = await this.reader.read(known);
    while (found.next && this.isFixed) {
      const { entries, next } = await found.next();
      found = { entries: [...found.entries, ...entries], next };
    }
    known.isComplete = !found.next;
    return this.isFixed ? { entries: nameApart(known, found.entries) } : found;
  }
}

/** In a drop-down, an entry is chosen by its text. */
function nameApart(known: KnownEntries, entries: ListedValue[]): ListedValue[] {
  const [seen, shared] = [new Set<string>(), new Set<string>()];
  for (const text of entries.map((entry) => known.textOf(entry))) (seen.has(text) ? shared : seen).add(text);
  return entries.map((entry) => {
    const text = known.textOf(entry);
    return { ...entry, text: shared.has(text) && entry.details ? `${text}, ${entry.details}` : text };
  });
}

function fail(): never {
  throw new ParseException(getText("VALUES_FAILED"));
}

async function inPortions(all: string[], read: (some: string[]) => Promise<unknown>): Promise<void> {
  const starts = all.flatMap((_, at) => (at % MOST_ASKED ? [] : at));
  await Promise.all(starts.map((start) => read(all.slice(start, start + MOST_ASKED))));
}

const textsOf = ({ text, shownKey = text }: Choice): string[] => [shownKey, text];
