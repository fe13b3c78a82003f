import script from "vek.util.script";
import Sorter from "../../Sorter";
import type { Value, Values } from "../../types";
import OperationMode from "../OperationMode";
import requestFilter from "./_requestFilter";
import type Context from "./Context";
import Helper from "./lib/_Helper";
import Parser from "./lib/_Parser";
import type ODataModel from "./ODataModel";

export interface Range {
  start: number;
  length: number;
}

/** What the V4 model, its contexts and its bindings share. */
const ODataHelper = {
  requestFilter,
  aAllowedSystemQueryOptions: ["$expand", "$filter", "$orderby", "$select"],

  checkGroupId(groupId: unknown, applicationGroupOnly?: boolean, messagePrefix = "Invalid group ID: "): void {
    if (!isGroupId(groupId, applicationGroupOnly)) throw new Error(messagePrefix + groupId);
  },

  /** The parameters whose names begin with "$$": they are meant for the binding, not for the service. */
  buildBindingParameters(parameters: Values | undefined, allowed: string[]): Values {
    const own = Object.entries(parameters ?? {}).filter(([key]) => key.startsWith("$$"));
    for (const [key, value] of own) {
      if (!allowed.includes(key)) throw new Error(`Unsupported binding parameter: ${key}`);
      if (key === "$$operationMode") {
        if (value !== OperationMode.Server) throw new Error(`Unsupported operation mode: ${value}`);
      } else if (!isGroupId(value)) {
        throw new Error(`Unsupported value '${value}' for binding parameter '${key}'`);
      }
    }
    return Object.fromEntries(own);
  },

  /**
   * @param allowed Those of the options that the service knows, whose names begin with "$".
   * @param reservedAllowed Custom options that begin with "vek-" belong to the model as a whole.
   */
  buildQueryOptions(
    modelOptions: Values | null,
    options?: Values,
    allowed: string[] = [],
    reservedAllowed?: boolean,
  ): Values {
    const result: Values = script.deepCopy(modelOptions ?? {});
    for (const [key, given] of Object.entries(options ?? {})) {
      if (key.startsWith("$$")) continue;
      if (key[0] === "@") throw new Error(`Parameter ${key} is not supported`);
      if (key.startsWith("vek-") && !reservedAllowed) throw new Error(`Custom query option ${key} is not supported`);
      const isText = (key === "$expand" || key === "$select") && typeof given === "string";
      result[key] = isText ? Parser.parseSystemQueryOption(`${key}=${given}`)[key] : given;
      if (key[0] === "$") checkSystemOption(key, result[key], allowed);
    }
    return result;
  },

  /** @param pathInQuery Gives a property's path as the service is to read it. */
  buildOrderbyOption(sorters: unknown[] = [], orderby?: string, pathInQuery = (path = ""): string => path): string {
    const items = sorters.map((sorter) => {
      if (!(sorter instanceof Sorter)) throw new Error(`Unsupported sorter: '${sorter}' (${typeof sorter})`);
      return pathInQuery(sorter.sPath) + (sorter.bDescending ? " desc" : "");
    });
    // Some services refuse a property that is named twice. Within functions commas mean something else.
    const known = items.map(pathOf);
    const given = !orderby ? [] : orderby.includes("(") ? [orderby] : orderby.split(",");
    return [...items, ...given.filter((item) => !known.includes(pathOf(item)))].join(",");
  },

  /** The options that hold for a path below the binding: those of its entry in "$expand". */
  getQueryOptions(
    { mQueryOptions: own, oModel: model, sPath }: { mQueryOptions?: Values; oModel: ODataModel; sPath: string },
    path = "",
    context?: Context | null,
  ): Values | undefined {
    if (!own) return context?.getQueryOptions(Helper.buildPath(sPath, path));
    const steps = ODataHelper.toMetaPath(path && `/${path}`).split("/");
    const options = steps.slice(1).reduce((from: Values | undefined, step) => from?.$expand?.[step] || undefined, own);
    return path && options ? { ...model.mUriParameters, ...options } : options;
  },

  /** An absolute data path without its key predicates and list indexes. */
  toMetaPath: (path: string): string => path.replace(/\([^/]*|\/\d+(?=\/|$)/g, ""),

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

function isGroupId(groupId: unknown, applicationGroupOnly?: boolean): boolean {
  if (typeof groupId === "string" && /^\w+$/.test(groupId)) return true;
  return !applicationGroupOnly && (groupId === undefined || groupId === "$auto" || groupId === "$direct");
}

function checkSystemOption(key: string, value: Value, allowed: string[]): void {
  if (!allowed.includes(key)) throw new Error(`System query option ${key} is not supported`);
  if (key !== "$expand" || !Helper.isObject(value)) return;
  for (const nested of Object.values<Value>(value).filter(Helper.isObject)) {
    for (const [nestedKey, nestedValue] of Object.entries(nested)) checkSystemOption(nestedKey, nestedValue, allowed);
  }
}

const pathOf = (item: string): string => item.trim().split(" ")[0];

export default ODataHelper;
