import ODataUtils from "vek/ui/model/odata/ODataUtils";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ParseException from "vek/ui/model/ParseException";
import type { Values } from "vek/ui/model/types";
import ValidateException from "vek/ui/model/ValidateException";
import strings from "vek.util.strings";
import getText from "../getText";
import describeProperty, { type ValueList } from "./describeProperty";

export interface Entry {
  key: string;
  text: string;
}

/** Entries in the list's order. */
export interface Found {
  entries: Entry[];
  /** Reads on. Not there once all have been read. */
  next?(): Promise<Found>;
}

type Test = "contains" | "is";

/** Each becomes a condition of its own, and a request has room for so many. */
const MOST_FITTING = 50;

/** Reads the entries of a value list. A list that fits one answer is read once, and searched here. */
export default class ValueSource {
  /** How many entries one answer has at most. */
  static readonly LIMIT = 200;

  private readonly model: ODataModel;
  private readonly list: ValueList;
  private readonly names = new Map<string, string>();
  private readonly keysByName = new Map<string, Set<string>>();
  private first?: Promise<Found>;
  private hasEnded = false;
  /** Every entry is among the names. */
  private isComplete = false;
  /** Not every service can compare without minding capitals. */
  private canFold = true;

  constructor(model: ODataModel, list: ValueList) {
    this.model = model;
    this.list = list;
  }

  get isFixed(): boolean {
    return this.list.isFixed;
  }

  /** Then only its entries are values. Otherwise the list suggests some, and others are possible. */
  get hasNames(): boolean {
    return this.isFixed || Boolean(this.list.textPath);
  }

  async find(search = ""): Promise<Found> {
    this.first ??= this.readFirst().catch((error) => {
      this.first = undefined;
      throw error;
    });
    const found = await this.first.finally(() => {
      this.hasEnded = true;
    });
    const wanted = fold(search.trim());
    if (!wanted) return found;
    if (!this.isComplete) return this.ask("contains", search.trim());
    return { entries: found.entries.filter((entry) => textsOf(entry).some((text) => fold(text).includes(wanted))) };
  }

  /** Whether a read has ended, also by failing, without an entry for the key. */
  lacks(key: string): boolean {
    return this.hasEnded && !this.names.has(key);
  }

  knows(key: string): boolean {
    return this.names.has(key);
  }

  /** Reads the names of these keys. */
  async learn(keys: string[]): Promise<void> {
    if (this.isFixed) await this.find();
    const unknown = this.isComplete ? [] : keys.filter((key) => key && !this.names.has(key));
    if (unknown.length) await this.read(unknown.map((key) => this.compare(this.list.keyPath, key)).join(" or "));
  }

  /** The entry's name, or the key itself as long as that is not known. Behind a name that others share stands the key. */
  textOf(key: string): string {
    const name = this.names.get(key) ?? key;
    return name !== key && (this.keysByName.get(fold(name))?.size ?? 0) > 1 ? `${name} (${key})` : name;
  }

  /** Nothing for an entry that has no name beside its key, or has not been read. */
  nameOf(key: string): string | undefined {
    const name = this.names.get(key);
    return name === key ? undefined : name;
  }

  /**
   * The key for what a user has typed: a key, or the name of one entry. Nothing for a text that is neither; one that
   * several entries have is refused with a `ParseException`. Where the service must be asked, the answer comes later.
   */
  keyOf(typed: string): string | undefined | Promise<string | undefined> {
    const text = typed.trim();
    if (!text || this.names.has(text)) return text;
    const keys = [...this.names.keys()];
    const shown = keys.find((key) => text.endsWith(`(${key})`) && this.textOf(key) === text);
    if (shown !== undefined) return shown;
    return this.isComplete || !this.hasNames ? this.choose(text, keys) : this.askFor(text);
  }

  /** The keys of all entries that fit a pattern such as "Ste*". None if it fits no name: it may be meant for keys. */
  async keysLike(pattern: string): Promise<string[]> {
    const parts = pattern.trim().split("*");
    const search = parts.reduce((one, other) => (other.length > one.length ? other : one));
    const form = new RegExp(`^${parts.map(strings.escapeRegExp).join(".*")}$`, "isu");
    const fitting: Entry[] = [];
    let found: Found | undefined = search ? await this.find(search).catch(fail) : undefined;
    while (found) {
      fitting.push(...found.entries.filter((entry) => textsOf(entry).some((text) => form.test(text))));
      if (fitting.length > MOST_FITTING) throw new ParseException(getText("CHOOSE_FROM_LIST"));
      found = await found.next?.().catch(fail);
    }
    return fitting.some(({ text }) => form.test(text)) ? fitting.map(({ key }) => key) : [];
  }

  private async askFor(text: string): Promise<string | undefined> {
    const { entries } = await (this.isFixed ? this.find() : this.ask("is", text)).catch(fail);
    return this.choose(
      text,
      entries.map(({ key }) => key),
    );
  }

  private choose(text: string, keys: string[]): string | undefined {
    if (keys.includes(text)) return text;
    const exact = keys.filter((key) => this.names.get(key) === text);
    const similar = keys.filter((key) => [key, this.names.get(key) ?? ""].some((one) => fold(one) === fold(text)));
    const [key, other] = exact.length ? exact : similar;
    if (other !== undefined) throw new ParseException(getText("VALUE_AMBIGUOUS"));
    return key;
  }

  /** A short list must be complete to be one. */
  private async readFirst(): Promise<Found> {
    let found = await this.read();
    while (found.next && this.isFixed) {
      const { entries, next } = await found.next();
      found = { entries: [...found.entries, ...entries], next };
    }
    this.isComplete = !found.next;
    // In a drop-down, an entry is chosen by its text.
    if (this.isFixed) return { entries: found.entries.map(({ key }) => ({ key, text: this.textOf(key) })) };
    return found;
  }

  private async ask(test: Test, text: string): Promise<Found> {
    const condition = this.conditionFor(test, text);
    if (!condition) return { entries: [] };
    try {
      return await this.read(condition);
    } catch (error) {
      const isRefused = [400, 501].includes(Number((error as Values)?.statusCode));
      if (!isRefused || !this.canFold) throw error;
      this.canFold = false;
      return this.read(this.conditionFor(test, text));
    }
  }

  private conditionFor(test: Test, text: string): string {
    const { keyPath, textPath = keyPath } = this.list;
    const conditions = [...new Set([keyPath, textPath])].flatMap((path) => {
      if (this.propertyAt(path).type !== "Edm.String") return this.parse(path, text);
      const subject = this.canFold ? `tolower(${path})` : path;
      const literal = ODataUtils.formatValue(this.canFold ? fold(text) : text, "Edm.String");
      return test === "is" ? `${subject} eq ${literal}` : `substringof(${literal},${subject})`;
    });
    return conditions.join(" or ");
  }

  /** Nothing for a text that is no value of the property's type. */
  private parse(path: string, text: string): string[] {
    const { type } = describeProperty(this.propertyAt(path));
    try {
      const value = type.parseValue(text, "string");
      type.validateValue(value);
      return [this.compare(path, value)];
    } catch (error) {
      if (error instanceof ParseException || error instanceof ValidateException) return [];
      throw error;
    }
  }

  private compare(path: string, value: unknown): string {
    return `${path} eq ${ODataUtils.formatValue(value, this.propertyAt(path).type)}`;
  }

  private propertyAt(path: string) {
    return this.model.getMetaModel().getMetaContext(`/${this.list.entitySet}/${path}`)?.getObject();
  }

  private async read(condition = "", start = 0): Promise<Found> {
    const { entitySet, keyPath, textPath = keyPath } = this.list;
    const urlParameters = {
      $select: [...new Set([keyPath, textPath])].join(),
      ...(condition && { $filter: condition }),
      ...(start && { $skip: start }),
      ...(!this.isFixed && { $top: ValueSource.LIMIT }),
    };
    const { results, __next } = await new Promise<Values>((success, error) => {
      // Not the model's own `read`: a page may have wrapped that to add the very filter that is being chosen here.
      ODataModel.prototype.read.call(this.model, `/${entitySet}`, { urlParameters, success, error });
    });
    const found = new Map<string, string>(
      results.map((row: Values) => [String(row[keyPath]), String(row[textPath] || row[keyPath])]),
    );
    for (const [key, name] of found) this.note(key, name);
    const entries = [...found].map(([key, text]) => ({ key, text }));
    const hasMore = results.length > 0 && (__next || (!this.isFixed && results.length >= ValueSource.LIMIT));
    return hasMore ? { entries, next: () => this.read(condition, start + results.length) } : { entries };
  }

  private note(key: string, name: string): void {
    this.keysByName.get(fold(this.names.get(key) ?? ""))?.delete(key);
    this.names.set(key, name);
    this.keysByName.set(fold(name), (this.keysByName.get(fold(name)) ?? new Set()).add(key));
  }
}

function fail(): never {
  throw new ParseException(getText("VALUES_FAILED"));
}

const fold = (text: string): string => text.toLowerCase();

const textsOf = ({ key, text }: Entry): string[] => [key, text];
