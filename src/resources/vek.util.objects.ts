import Version from "vek.util.Version";
import log from "vek.util.log";

type Level = Record<string, unknown>;

/** Objects by dotted name, and the smallest helpers, which even the loader uses. */
const objects = {
  /**
   * The value under a dotted name, or nothing. With `keptLevels`, missing levels are created as empty records, except
   * that many at the end: 0 creates all of them.
   */
  // biome-ignore lint/suspicious/noExplicitAny: a name can stand for anything.
  getObject<Value = any>(name: string, keptLevels?: number, root: object = globalThis): NoInfer<Value> | undefined {
    const path = (name ?? "").split(".");
    const created = typeof keptLevels === "number" ? path.length - keptLevels : 0;
    let level: unknown = root ?? globalThis;
    // A page that starts comes here hundreds of times.
    for (let index = 0; index < path.length; index++) {
      if (level === undefined || level === null) return undefined;
      if (index < created) (level as Level)[path[index]] ||= {};
      level = (level as Level)[path[index]];
    }
    return level as Value;
  },

  /** Stores a value under a dotted name, creating missing levels. */
  setObject(name: string, value: unknown, root: object = globalThis): void {
    const dot = name.lastIndexOf(".");
    const parent = dot < 0 ? root : objects.getObject(name.slice(0, dot), 0, root);
    parent[name.slice(dot + 1)] = value;
  },

  newObject: <Base extends object>(base: Base | null): Base => Object.create(base ?? null),

  getter:
    <Value>(value: Value) =>
    (): Value =>
      value,

  /** Logs an error when the condition fails, and carries on. */
  assert(condition: unknown, message?: string | (() => string)): void {
    if (!condition) log.error(`[Assertions] ${typeof message === "function" ? message() : message}`);
  },

  Version,
};

type Objects = typeof objects;

declare global {
  interface VekUtil extends Objects {}
}

Object.assign(vek.util, objects);

export default objects;
