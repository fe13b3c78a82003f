import log from "vek.util.log";
import script, { type DiffStep } from "vek.util.script";
import type { Value, Values } from "../../types";
import type { DataBinding } from "./_bindingMembers";
import cacheProxies from "./_cacheProxies";
import queryOptions from "./_queryOptions";
import requestFilter from "./_requestFilter";
import Helper from "./lib/_Helper";
import type ODataListBinding from "./ODataListBinding";

export interface Range {
  start: number;
  length: number;
}

/** What the V4 model, its contexts and its bindings share. */
const ODataHelper = {
  ...queryOptions,
  ...cacheProxies,
  requestFilter,

  toArray: <T>(value: T | T[] | null | undefined): T[] => (Array.isArray(value) ? value : value == null ? [] : [value]),

  /** @example "('42')", "(Order='1',Position=10)" */
  getKeyPredicate(entityType: Values, entity?: Values | null): string {
    if (!entity) throw new Error("No instance to calculate key predicate");
    const { $Key: keys, $BaseType: base }: { $Key?: string[]; $BaseType?: string } = entityType;
    if (!keys) throw new Error(base ? `Unsupported key inherited from ${base}` : "The entity type has no key");
    const items = keys.map((name) => {
      if (entity[name] === undefined) throw new Error(`Missing value for key property '${name}'`);
      const literal = encodeURIComponent(Helper.formatLiteral(entity[name], entityType[name].$Type));
      return keys.length > 1 ? `${encodeURIComponent(name)}=${literal}` : literal;
    });
    return `(${items.join(",")})`;
  },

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

  /** The steps from the window's previous data to the new; nothing where the entities cannot be told apart. */
  async requestDiff(
    binding: ODataListBinding,
    data: Values[] | undefined,
    start: number,
    length: number,
  ): Promise<DiffStep[] | undefined> {
    if (!data) return [];
    const entries = binding.bDetectUpdates ? data.map((entity) => JSON.stringify(entity)) : await keysOf(binding, data);
    if (!entries) return undefined;
    const previous = binding.aPreviousData;
    const diff = script.arraySymbolDiff<Value>(previous.slice(start, start + length), entries);
    entries.forEach((entry, i) => {
      previous[start + i] = entry;
    });
    if (entries.length < length) previous.length = start + entries.length;
    return diff;
  },

  /**
   * With a path, asks about that part of the binding's data. Without, about all of it and the dependent bindings.
   * @param askParent Whether a binding without a cache asks the one that holds its data.
   */
  hasPendingChanges(binding: DataBinding, askParent?: boolean, path?: string): boolean {
    if (path !== undefined) return !!askHolder(binding, "hasPendingChanges", path);
    if ((binding.oCache || askParent) && askHolder(binding, "hasPendingChanges", "")) return true;
    return binding.oModel.getDependentBindings(binding).some((dependent) => ODataHelper.hasPendingChanges(dependent));
  },

  /** Takes back what `hasPendingChanges` finds with the same arguments. */
  resetChanges(binding: DataBinding, askParent?: boolean, path?: string): void {
    if (path !== undefined || binding.oCache || askParent) askHolder(binding, "resetChanges", path ?? "");
    if (path !== undefined) return;
    for (const dependent of binding.oModel.getDependentBindings(binding)) ODataHelper.resetChanges(dependent);
  },
};

function askHolder(binding: DataBinding, operation: "hasPendingChanges" | "resetChanges", path: string): unknown {
  if (binding.oCache) return binding.oCache[operation](path);
  return binding.oContext?.[operation](Helper.buildPath(binding.sPath, path));
}

async function keysOf(binding: ODataListBinding, data: Values[]): Promise<Values[] | undefined> {
  const metaModel = binding.oModel.oMetaModel;
  const path = binding._getResolvedPath() as string;
  const keys: string[] | undefined = await metaModel.fetchObject("$Type/$Key", metaModel.getMetaContext(path));
  const missing = keys?.filter((key) => data.some((entity) => entity[key] === undefined));
  if (keys && !missing?.length) return data.map((entity) => Object.fromEntries(keys.map((key) => [key, entity[key]])));

  binding.aPreviousData = [];
  log.warning(
    `Disable extended change detection as diff computation failed: ${binding}`,
    missing ? `Missing key(s): ${missing}` : `Type for path ${path} has no keys`,
    "vek.ui.model.odata.v4.ODataListBinding",
  );
  return undefined;
}

export default ODataHelper;
