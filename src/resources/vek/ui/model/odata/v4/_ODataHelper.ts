import type { Values } from "../../types";
import queryOptions from "./_queryOptions";
import requestFilter from "./_requestFilter";
import Helper from "./lib/_Helper";

export interface Range {
  start: number;
  length: number;
}

/** What the V4 model, its contexts and its bindings share. */
const ODataHelper = {
  ...queryOptions,
  requestFilter,

  toArray: <T>(value: T | T[] | null | undefined): T[] => (Array.isArray(value) ? value : value == null ? [] : [value]),

  /** @example "('42')", "(Order='1',Position=10)" */
  getKeyPredicate(entityType: Values, entity?: Values | null, scope?: Values): string {
    if (!entity) throw new Error("No instance to calculate key predicate");
    const { $Key: keys, $BaseType: base }: { $Key?: string[]; $BaseType?: string } = entityType;
    if (!keys) throw new Error(base ? `Unsupported key inherited from ${base}` : "The entity type has no key");
    const literals = keys.map((name) => {
      const value = entity[name];
      if (value === undefined) throw new Error(`Missing value for key property '${name}'`);
      return encodeURIComponent(Helper.formatLiteral(value, entityType[name].$Type, scope));
    });
    return ODataHelper.writeKey(keys, literals);
  },

  writeKey: (names: string[], literals: unknown[]): string =>
    `(${names.length > 1 ? names.map((name, i) => `${encodeURIComponent(name)}=${literals[i]}`) : literals})`,

  /** What to read for a window. `threshold` more rows are read on a side where half as many are missing. */
  getReadRange(contexts: unknown[], start: number, length: number, threshold: number, max: number): Range | undefined {
    const hasGap = (from: number, to: number) => {
      for (let at = Math.ceil(from); at < to; at++) if (!contexts[at]) return true;
      return false;
    };
    const ahead = hasGap(start, Math.min(start + length + threshold / 2, max));
    const behind = hasGap(Math.max(start - threshold / 2, 0), start);
    if (!ahead && !behind) return undefined;
    const first = Math.max(behind ? start - threshold : start, 0);
    return first < max ? { start: first, length: start + length + (ahead ? threshold : 0) - first } : undefined;
  },
};

export default ODataHelper;
