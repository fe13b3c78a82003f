import comparable from "vek/ui/core/format/comparable";
import type Filter from "vek/ui/model/Filter";
import ODataUtils from "vek/ui/model/odata/ODataUtils";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ParseException from "vek/ui/model/ParseException";
import type { Value, Values } from "vek/ui/model/types";
import ValidateException from "vek/ui/model/ValidateException";
import strings from "vek.util.strings";
import getText from "../getText";
import describeProperty, { type Description } from "./describeProperty";
import KnownEntries, { type Choice, type ListedValue } from "./KnownEntries";
import plainText from "./plainText";
import type { Link, ValueList } from "./valueListOf";

/** Entries in the list's order. */
export interface Found<One = Choice> {
  entries: One[];
  /** Reads on. Not there once all have been read. */
  next?(): Promise<Found<One>>;
}

type Test = "contains" | "is";

/** Each becomes a condition of its own, and a request has room for so many. */
const MOST_FITTING = 50;
const MOST_ASKED = 25;

/** Reads the entries of a value list. A list that fits one answer is read once, and searched here. */
export default class ValueSource {
  /** How many entries one answer has at most. */
  static readonly LIMIT = 200;

  private entries?: KnownEntries;
  /** Not every service can compare without minding capitals. */
  private canFold = true;
  /** Nor count. */
  private canCount = true;
  /** What is asked for at the same time shares questions. */
  private texts?: { known: KnownEntries; all: Set<string>; answer: Promise<void> };

  /** @param restrict What other values of the record ask of a list's entry, for each link that narrows the list. */
  constructor(
    private readonly model: ODataModel,
    private readonly list: ValueList,
    private readonly description: Description,
    private readonly restrict: (link: Link) => Filter | undefined = () => undefined,
  ) {}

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
    if (!known.isComplete) return this.ask(known, "contains", [search.trim()]);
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
    const { keyPath } = this.list;
    await inPortions(unknown, async (some) => {
      const conditions = some.map((value) => this.compare(keyPath, this.valueAt(keyPath, value)));
      let found: Found<ListedValue> | undefined = await this.read(known, conditions.join(" or "));
      while (found) found = await found.next?.();
      known.noteWhole(some);
    });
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
    const { kind, type } = this.description;
    return kind === "text" ? value : (type.formatValue(plainText.read(value, this.description), "string") ?? "");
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
    if (this.list.links.some(({ isWritten }) => isWritten)) return this.askFor(known, text).then(find);
    if (!this.hasNames) return find();
    return (
      findShown() ?? (known.isComplete ? this.choose(known, text) : undefined) ?? this.askFor(known, text).then(find)
    );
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

  /** The values of all entries that fit a pattern such as "Ste*". None if it fits no name: it may be meant for keys. */
  async valuesLike(pattern: string): Promise<string[]> {
    const parts = pattern.trim().split("*");
    const search = parts.reduce((one, other) => (other.length > one.length ? other : one));
    const form = new RegExp(`^${parts.map(strings.escapeRegExp).join(".*")}$`, "isu");
    const fitting: ListedValue[] = [];
    let found: Found<ListedValue> | undefined = search ? await this.find(search).catch(fail) : undefined;
    while (found) {
      fitting.push(...found.entries.filter((entry) => textsOf(entry).some((text) => form.test(text))));
      if (fitting.length > MOST_FITTING) throw new ParseException(getText("CHOOSE_FROM_LIST"));
      found = await found.next?.().catch(fail);
    }
    if (!fitting.some(({ text }) => form.test(text))) return [];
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
    const fixed = constants.map(([path, value]) => this.compare(path, value));
    return [...fixed, ...given.filter(Boolean).map(decodeURIComponent)].join(" and ");
  }

  /** A number as the field itself would write it. */
  private tidy(text: string): string {
    const value = this.description.kind === "text" ? undefined : parse(this.description, text);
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
        let found: Found<ListedValue> | undefined = await this.ask(known, "is", some);
        while (found) found = await found.next?.();
      });
  }

  /** A short list must be complete to be one. */
  private async readFirst(known: KnownEntries): Promise<Found<ListedValue>> {
    let found = await this.read(known);
    while (found.next && this.isFixed) {
      const { entries, next } = await found.next();
      found = { entries: [...found.entries, ...entries], next };
    }
    known.isComplete = !found.next;
    // In a drop-down, an entry is chosen by its text.
    if (this.isFixed) return { entries: found.entries.map((entry) => ({ ...entry, text: known.textOf(entry) })) };
    return found;
  }

  private async ask(known: KnownEntries, test: Test, texts: string[]): Promise<Found<ListedValue>> {
    const read = () => {
      const conditions = texts.flatMap((text) => this.conditionsFor(test, text));
      return conditions.length ? this.read(known, conditions.join(" or ")) : { entries: [] };
    };
    try {
      return await read();
    } catch (error) {
      if (!isRefusal(error) || !this.canFold) throw error;
      this.canFold = false;
      return read();
    }
  }

  private conditionsFor(test: Test, text: string): string[] {
    const { keyPath, textPath = keyPath } = this.list;
    const conditions = [...new Set([keyPath, textPath])].flatMap((path) => {
      const property = this.propertyAt(path);
      if (property.type !== "Edm.String") {
        const value = parse(describeProperty(property), text);
        return value === undefined ? [] : this.compare(path, value);
      }
      const subject = this.canFold ? `tolower(${path})` : path;
      const literal = ODataUtils.formatValue(this.canFold ? text.toLowerCase() : text, "Edm.String");
      return test === "is" ? `${subject} eq ${literal}` : `substringof(${literal},${subject})`;
    });
    // A number can be typed without the zeros that fill its key.
    const { type, maxLength } = this.propertyAt(keyPath);
    const filled = text.padStart(Number(maxLength) || this.description.maxLength, "0");
    const isShort = test === "is" && type === "Edm.String" && /^\d+$/.test(text) && filled !== text;
    return isShort ? [...conditions, this.compare(keyPath, filled)] : conditions;
  }

  private compare(path: string, value: Value): string {
    return `${path} eq ${ODataUtils.formatValue(value, this.propertyAt(path).type)}`;
  }

  private valueAt(path: string, text: string): Value {
    return plainText.read(text, describeProperty(this.propertyAt(path))) ?? text;
  }

  private propertyAt(path: string) {
    return this.model.getMetaModel().getMetaContext(`/${this.list.entitySet}/${path}`)?.getObject();
  }

  private async read(known: KnownEntries, condition = "", start = 0): Promise<Found<ListedValue>> {
    const { entitySet, keyPath, textPath = keyPath, links } = this.list;
    const filter = [known.restriction, condition].filter(Boolean);
    const urlParameters = {
      $select: [...new Set([keyPath, textPath, ...links.map(({ path }) => path)])].join(),
      ...(filter.length && {
        $filter: filter.length > 1 ? filter.map((part) => `(${part})`).join(" and ") : filter[0],
      }),
      ...(start && { $skip: start }),
      ...(!this.isFixed && { $top: ValueSource.LIMIT }),
    };
    const { results, __next, __count } = await this.request(`/${entitySet}`, urlParameters);
    const found = new Map<string, ListedValue>(
      results.map((row: Values) => {
        const entry = this.entryFrom(row);
        return [entry.key, entry];
      }),
    );
    for (const entry of found.values()) known.note(entry);
    const end = start + results.length;
    const isCut = __count === undefined ? !this.isFixed && results.length >= ValueSource.LIMIT : end < Number(__count);
    const hasMore = results.length > 0 && (__next || isCut);
    const entries = [...found.values()];
    return hasMore ? { entries, next: () => this.read(known, condition, end) } : { entries };
  }

  /** A service may cut its answers without a word; only the count tells. */
  private async request(path: string, urlParameters: Values): Promise<Values> {
    const send = (parameters: Values) =>
      new Promise<Values>((success, error) => {
        // Not the model's own `read`: a page may have wrapped that to add the very filter that is being chosen here.
        ODataModel.prototype.read.call(this.model, path, { urlParameters: parameters, success, error });
      });
    if (!this.canCount) return send(urlParameters);
    try {
      return await send({ ...urlParameters, $inlinecount: "allpages" });
    } catch (error) {
      if (!isRefusal(error)) throw error;
      const answer = await send(urlParameters);
      this.canCount = false;
      return answer;
    }
  }

  private entryFrom(row: Values): ListedValue {
    const { keyPath, textPath = keyPath, links } = this.list;
    const value = plainText.write(row[keyPath], this.description);
    const shownKey = this.show(value);
    const name = textPath === keyPath || !row[textPath] ? undefined : String(row[textPath]);
    const others = Object.fromEntries(
      links.flatMap(({ name, path, isWritten }) => (isWritten ? [[name, row[path]]] : [])),
    );
    // By its address, since all else may change.
    const address = row.__metadata?.uri ?? links.map(({ path }) => row[path]);
    const key = links.length ? JSON.stringify([value, address]) : value;
    return { key, text: name ?? shownKey, shownKey, value, name: name === shownKey ? undefined : name, others };
  }
}

function fail(): never {
  throw new ParseException(getText("VALUES_FAILED"));
}

async function inPortions(all: string[], read: (some: string[]) => Promise<unknown>): Promise<void> {
  const starts = all.flatMap((_, at) => (at % MOST_ASKED ? [] : at));
  await Promise.all(starts.map((start) => read(all.slice(start, start + MOST_ASKED))));
}

/** Nothing for a text that is no value of the type. */
function parse({ type }: Description, text: string): Value {
  try {
    const value = type.parseValue(text, "string");
    type.validateValue(value);
    return value;
  } catch (error) {
    if (error instanceof ParseException || error instanceof ValidateException) return undefined;
    throw error;
  }
}

/** The service doesn't know what it was asked to do. */
const isRefusal = (error: unknown): boolean => [400, 501].includes(Number((error as Values)?.statusCode));

const textsOf = ({ text, shownKey = text }: Choice): string[] => [shownKey, text];
