/** Reads and writes plain records that are keyed by names from outside, such as "constructor" or "__proto__". */
const plainObjects = {
  has: (record: object | null | undefined, key: PropertyKey): boolean => record != null && Object.hasOwn(record, key),

  get<Value>(record: Readonly<Record<string, Value>> | null | undefined, key: unknown): Value | undefined {
    return record && Object.hasOwn(record, key as string) ? record[key as string] : undefined;
  },

  set<Value>(record: Record<string, Value>, key: string | number, value: Value): void {
    if (key !== "__proto__") record[key] = value;
    else Object.defineProperty(record, key, { value, writable: true, enumerable: true, configurable: true });
  },

  /** A later entry replaces an earlier one of its name. */
  byName<One extends { name: string }>(entries: One[]): Record<string, One> {
    return Object.fromEntries(entries.map((entry) => [entry.name, entry]));
  },

  /** An enumeration whose members are their own names. */
  ofNames<const Name extends string>(names: Name[]) {
    return Object.fromEntries(names.map((name) => [name, name])) as { readonly [Key in Name]: Key };
  },

  /** A deep copy of what JSON can hold. */
  copy: <Value>(value: Value): Value => (value === undefined ? value : JSON.parse(JSON.stringify(value))),
};

export default plainObjects;
