import ODataUtils from "vek/ui/model/odata/ODataUtils";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Value, Values } from "vek/ui/model/types";
import describeProperty, { type Description } from "./describeProperty";
import type KnownEntries from "./KnownEntries";
import type { Choice, ListedValue } from "./KnownEntries";
import plainText from "./plainText";
import tellApart from "./tellApart";
import typedValue from "./typedValue";
import type { ValueList } from "./valueListOf";

/** Entries in the list's order. */
export interface Found<One = Choice> {
  entries: One[];
  /** Reads on. Not there once all have been read. */
  next?(): Promise<Found<One>>;
}

type Test = "contains" | "is";

const MOST_IN_ANSWER = 200;

/** Asks a service for the entries of a value list, and learns what it can't do. */
export default class ListReader {
  /** Not every service can compare without minding capitals. */
  private canFold = true;
  /** Nor count. */
  private canCount = true;
  private columns?: Description[];

  /** @param description Of the property that gets an entry's value. */
  constructor(
    private readonly model: ODataModel,
    private readonly list: ValueList,
    private readonly description: Description,
  ) {}

  async ask(known: KnownEntries, test: Test, texts: string[]): Promise<Found<ListedValue>> {
    const read = (folds: boolean) => {
      const conditions = texts.flatMap((text) => this.conditionsFor(test, text, folds));
      return conditions.length ? this.read(known, conditions.join(" or ")) : { entries: [] };
    };
    if (!this.canFold) return read(false);
    try {
      return await read(true);
    } catch (error) {
      if (!isRefusal(error)) throw error;
      const found = await read(false);
      this.canFold = false;
      return found;
    }
  }

  private conditionsFor(test: Test, text: string, folds: boolean): string[] {
    const { keyPath, textPath = keyPath } = this.list;
    const conditions = [...new Set([keyPath, textPath])].flatMap((path) => {
      const property = this.propertyAt(path);
      if (property.type !== "Edm.String") {
        const value = typedValue.read(describeProperty(property), text);
        return value === undefined ? [] : this.compare(path, value);
      }
      const subject = folds ? `tolower(${path})` : path;
      const literal = ODataUtils.formatValue(folds ? text.toLowerCase() : text, "Edm.String");
      return test === "is" ? `${subject} eq ${literal}` : `substringof(${literal},${subject})`;
    });
    // A number can be typed without the zeros that fill its key.
    const { type, maxLength } = this.propertyAt(keyPath);
    const filled = text.padStart(Number(maxLength) || this.description.maxLength, "0");
    const isShort = test === "is" && type === "Edm.String" && /^\d+$/.test(text) && filled !== text;
    return isShort ? [...conditions, this.compare(keyPath, filled)] : conditions;
  }

  compare(path: string, value: Value): string {
    return `${path} eq ${ODataUtils.formatValue(value, this.propertyAt(path).type)}`;
  }

  /** Those with these values, of which several may have one each. */
  readValues(known: KnownEntries, values: string[]): Promise<Found<ListedValue>> {
    const { keyPath } = this.list;
    const key = describeProperty(this.propertyAt(keyPath));
    const conditions = values.map((value) => this.compare(keyPath, plainText.read(value, key) ?? value));
    return this.read(known, conditions.join(" or "));
  }

  /** Annotations may name more than the service has. */
  private describeColumns(): Description[] {
    return this.list.columns.flatMap((path) => {
      const property = this.propertyAt(path);
      return property ? describeProperty(property) : [];
    });
  }

  private propertyAt(path: string) {
    return this.model.getMetaModel().getMetaContext(`/${this.list.entitySet}/${path}`)?.getObject();
  }

  async read(known: KnownEntries, condition = "", start = 0): Promise<Found<ListedValue>> {
    const { entitySet, keyPath, textPath = keyPath, isFixed } = this.list;
    this.columns ??= this.describeColumns();
    const filter = [known.restriction, condition].filter(Boolean);
    const urlParameters = {
      $select: [...new Set([keyPath, textPath, ...this.columns.map(({ name }) => name)])].join(),
      ...(filter.length && {
        $filter: filter.length > 1 ? filter.map((part) => `(${part})`).join(" and ") : filter[0],
      }),
      ...(start && { $skip: start }),
      ...(!isFixed && { $top: MOST_IN_ANSWER }),
    };
    const { results, __next, __count } = await this.request(`/${entitySet}`, urlParameters);
    const read: [ListedValue, Values][] = results.map((row: Values) => [this.entryFrom(row), row]);
    tellApart(read, this.columns);
    const found = new Map(read.map(([entry]) => [entry.key, entry]));
    for (const entry of found.values()) known.note(entry);
    const end = start + results.length;
    const isCut = __count === undefined ? !isFixed && results.length >= MOST_IN_ANSWER : end < Number(__count);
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
    const shownKey = typedValue.show(value, this.description);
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

/** The service doesn't know what it was asked to do. */
const isRefusal = (error: unknown): boolean => [400, 501].includes(Number((error as Values)?.statusCode));
