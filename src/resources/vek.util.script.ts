import diff from "vek/ui/util/diff";
import equal from "vek/ui/util/equal";
import UriParameters from "vek/ui/util/UriParameters";

export type { DiffStep } from "vek/ui/util/diff";

/** A function, or the name of one of the object's methods. */
// biome-ignore lint/suspicious/noExplicitAny: the parameters are the caller's business.
type Method<Target> = string | ((this: Target, ...parameters: any[]) => unknown);
type Fields = Record<string, unknown>;
type Merged<Target, Sources> = Sources extends [infer First, ...infer Rest]
  ? Merged<[NonNullable<First>] extends [never] ? Target : Target & NonNullable<First>, Rest>
  : Target;

let counter = 0;

const resolve = <Target>(target: Target, method: Method<Target>) =>
  (typeof method === "string" ? (target as Fields)[method] : method) as Exclude<Method<Target>, string>;

/** A record made by `{}` or without a prototype; no list and no instance of a class. */
function isPlainObject(value: unknown): value is Fields {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

/** Copies plain records, lists and dates at every depth: who gets a date may set it to another day. All else is shared. */
function deepCopy<Value>(value: Value): Value {
  if (value instanceof Date) return new Date(value) as Value;
  if (Array.isArray(value)) return value.map(deepCopy) as Value;
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, deepCopy(entry)])) as Value;
}

function merge(target: object, sources: unknown[], combine: (old: unknown, value: unknown) => unknown): unknown {
  for (const source of sources as Fields[]) {
    for (const key in source) {
      if (key === "__proto__" || source[key] === undefined) continue;
      (target as Fields)[key] = combine(Object.hasOwn(target, key) ? (target as Fields)[key] : undefined, source[key]);
    }
  }
  return target;
}

function mergeDeeply(old: unknown, value: unknown): unknown {
  if (Array.isArray(value)) return merge(Array.isArray(old) ? old : [], [value], mergeDeeply);
  return isPlainObject(value) ? merge(isPlainObject(old) ? old : {}, [value], mergeDeeply) : value;
}

const script = {
  /** An id that is unique in this page. */
  uid: (): string => `id-${Date.now()}-${counter++}`,

  /** A method given by name is looked up when the time has come. */
  delayedCall: <Target>(delay: number, target: Target, method: Method<Target>, parameters?: unknown[]): number =>
    setTimeout(() => resolve(target, method).apply(target, parameters ?? []), delay) as unknown as number,

  clearDelayedCall(id?: number | null): VekUtil {
    clearTimeout(id ?? undefined);
    return vek.util;
  },

  /** A method given by name is looked up once, at the first tick. */
  intervalCall<Target>(interval: number, target: Target, method: Method<Target>, parameters?: unknown[]): number {
    let found: Exclude<Method<Target>, string> | undefined;
    const tick = () => {
      found ??= resolve(target, method);
      found.apply(target, parameters ?? []);
    };
    return setInterval(tick, interval) as unknown as number;
  },

  clearIntervalCall(id?: number | null): VekUtil {
    clearInterval(id ?? undefined);
    return vek.util;
  },

  UriParameters,

  getUriParameters: (url?: string): UriParameters => new UriParameters(url || undefined),

  /** Sorts the list as texts and removes duplicates, in place. */
  unique<One>(list: One[]): One[] {
    list.sort();
    let length = 0;
    for (const entry of list) if (length === 0 || entry !== list[length - 1]) list[length++] = entry;
    list.length = length;
    return list;
  },

  /** Visits a list or record, with the value as receiver, until the callback returns false. */
  each<Collection extends object>(
    collection: Collection,
    // biome-ignore lint/suspicious/noExplicitAny: keys and values depend on the kind of collection.
    visit: (key: any, value: any) => unknown,
  ): Collection {
    if (Array.isArray(collection)) {
      for (const [index, value] of collection.entries()) if (visit.call(value, index, value) === false) break;
    } else {
      script.forIn(collection, (key, value) => visit.call(value, key, value));
    }
    return collection;
  },

  /** Visits every enumerable key, inherited ones too, until the callback returns false. */
  forIn(record: object, visit: (key: string, value: unknown) => unknown): void {
    for (const key in record) if (visit(key, (record as Fields)[key]) === false) return;
  },

  equal,
  ...diff,
  isPlainObject,
  deepCopy,

  isEmptyObject(record: object | null | undefined): boolean {
    for (const _key in record) return false;
    return true;
  },

  /** Like `Object.assign`, but takes inherited members too and skips undefined ones. */
  extend: <Target extends object, Sources extends unknown[]>(target: Target, ...sources: Sources) =>
    merge(target, sources, (_old, value) => value) as Merged<Target, Sources>,

  /** Like `extend`; plain records and lists are merged member by member and never shared with a source. */
  deepExtend: <Target extends object, Sources extends unknown[]>(target: Target, ...sources: Sources) =>
    merge(target, sources, mergeDeeply) as Merged<Target, Sources>,
};

type Script = typeof script;

declare global {
  interface VekUtil extends Script {}
}

Object.assign(vek.util, script);

export default script;
