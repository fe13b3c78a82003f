import Filter from "vek/ui/model/Filter";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import type { ValueList } from "./describeProperty";

export interface Entry {
  key: string;
  text: string;
}

/** Reads the entries of a value list. A list that fits one answer is read once, and searched here. */
export default class ValueSource {
  /** How many entries one answer has at most. */
  static readonly LIMIT = 200;

  private readonly model: ODataModel;
  private readonly list: ValueList;
  private readonly texts = new Map<string, string>();
  private first?: Promise<Entry[]>;
  private hasEnded = false;

  constructor(model: ODataModel, list: ValueList) {
    this.model = model;
    this.list = list;
  }

  get isFixed(): boolean {
    return this.list.isFixed;
  }

  async find(search = ""): Promise<Entry[]> {
    this.first ??= this.read().catch((error) => {
      this.first = undefined;
      throw error;
    });
    const entries = await this.first.finally(() => {
      this.hasEnded = true;
    });
    if (search && !this.isFixed && entries.length === ValueSource.LIMIT) return this.read(search);
    const wanted = search.toLowerCase();
    return entries.filter(({ key, text }) => [key, text].some((part) => part.toLowerCase().includes(wanted)));
  }

  /** Whether a read has ended, also by failing, without an entry for the key. */
  lacks(key: string): boolean {
    return this.hasEnded && !this.texts.has(key);
  }

  /** The key itself, as long as its entry has not been read. */
  textOf(key: string): string {
    return this.texts.get(key) ?? key;
  }

  /** The key for what a user has typed, if that is an entry's text or key. */
  keyOf(typed: string): string | undefined {
    if (this.texts.has(typed)) return typed;
    const wanted = typed.toLowerCase();
    return [...this.texts].find((parts) => parts.some((part) => part.toLowerCase() === wanted))?.[0];
  }

  private read(search?: string): Promise<Entry[]> {
    const { entitySet, keyPath, textPath = keyPath } = this.list;
    const paths = [...new Set([keyPath, textPath])];
    const meta = this.model.getMetaModel();
    const isText = (path: string) => meta.getMetaContext(`/${entitySet}/${path}`)?.getObject().type === "Edm.String";
    const conditions = search ? paths.filter(isText).map((path) => new Filter(path, "Contains", search)) : [];
    return new Promise((resolve, reject) => {
      // Not the model's own `read`: a page may have wrapped that to add the very filter that is being chosen here.
      ODataModel.prototype.read.call(this.model, `/${entitySet}`, {
        urlParameters: { $select: paths.join(), ...(!this.isFixed && { $top: ValueSource.LIMIT }) },
        filters: conditions.length ? [new Filter(conditions, false)] : [],
        error: reject,
        success: ({ results }: Values) => {
          const found = new Map<string, string>(
            results.map((row: Values) => [String(row[keyPath]), String(row[textPath] || row[keyPath])]),
          );
          for (const [key, text] of found) this.texts.set(key, text);
          resolve([...found].map(([key, text]) => ({ key, text })));
        },
      });
    });
  }
}
