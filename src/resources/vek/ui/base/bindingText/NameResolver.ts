// biome-ignore-all lint/suspicious/noExplicitAny: the records come straight from text.
import objects from "vek.util.objects";
import bindingInfo, { type BindingInfo } from "../bindingInfo";

const KEYS = new Set([
  ...[
    "path",
    "parts",
    "model",
    "formatter",
    "type",
    "formatOptions",
    "constraints",
    "mode",
    "useRawValues",
    "suspended",
  ],
  ...["parameters", "events", "template", "factory", "templateShareable", "groupHeaderFactory", "sorter", "filters"],
  ...["key", "startIndex", "length"],
]);

/** Puts functions, types, sorters and filters in place of their names and descriptions in a binding's record. */
export default class NameResolver {
  /** The scope of a text that others have written, such as a stored change: nothing in it becomes a function. */
  static readonly NO_FUNCTIONS = Object.freeze({});

  readonly notFound: string[] = [];
  readonly unknownKeys: string[] = [];

  /** @param scope Holds what is named with a leading "."; other names are global. */
  constructor(private readonly scope?: object | null) {}

  resolve(record: any): BindingInfo {
    this.unknownKeys.push(...Object.keys(record).filter((key) => !KEYS.has(key)));
    this.resolveFunctions(record, ["formatter", "factory"]);
    if (record.events) this.resolveFunctions(record.events, Object.keys(record.events));
    if (record.type?.startsWith?.(".")) {
      const type = this.find(record.type) ?? record.type;
      record.type = typeof type === "function" ? new type(record.formatOptions, record.constraints) : type;
    }
    if (record.sorter) record.sorter = each(record.sorter, (sorter) => this.toSorter(sorter));
    if (record.filters) record.filters = each(record.filters, (filter) => this.toFilter(filter));
    for (const part of record.parts ?? []) if (typeof part === "object") this.resolve(part);
    return record;
  }

  private toSorter(record: any): object {
    this.resolveFunctions(record, ["group", "comparator"]);
    const Sorter = bindingInfo.findClass("vek.ui.model.Sorter");
    return new Sorter(record);
  }

  private toFilter(record: any): object {
    this.resolveFunctions(record, ["test"]);
    if (record.filters) record.filters = each(record.filters, (filter) => this.toFilter(filter));
    const Filter = bindingInfo.findClass("vek.ui.model.Filter");
    return new Filter(record);
  }

  private resolveFunctions(record: any, keys: string[]): void {
    for (const key of keys) {
      const name = record[key];
      if (typeof name !== "string") continue;
      const found = this.find(name);
      record[key] = typeof found === "function" ? found : undefined;
      if (!record[key]) this.notFound.push(name);
    }
  }

  private find(name: string): any {
    if (this.scope === NameResolver.NO_FUNCTIONS) return undefined;
    if (!name.startsWith(".")) return objects.getObject(name);
    return this.scope ? objects.getObject(name.slice(1), undefined, this.scope) : undefined;
  }
}

function each(value: unknown, convert: (entry: unknown) => object): object {
  return Array.isArray(value) ? value.map(convert) : convert(value);
}
