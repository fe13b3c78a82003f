import script from "vek.util.script";
import Sorter from "../../Sorter";
import type { Value, Values } from "../../types";
import OperationMode from "../OperationMode";
import type { DataBinding } from "./_bindingMembers";
import type Context from "./Context";
import Helper from "./lib/_Helper";
import Parser from "./lib/_Parser";

/** Checks the parameters of models and bindings, and makes query options of them. */
const queryOptions = {
  aAllowedSystemQueryOptions: ["$expand", "$filter", "$orderby", "$select"],

  checkGroupId(groupId: unknown, applicationGroupOnly?: boolean, messagePrefix = "Invalid group ID: "): void {
    if (!isGroupId(groupId, applicationGroupOnly)) throw new Error(messagePrefix + groupId);
  },

  /** The parameters whose names begin with "$$": they are meant for the binding, not for the service. */
  buildBindingParameters(parameters: Values | undefined, allowed: string[] = []): Values {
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

  /** @param reservedAllowed Custom options that begin with "vek-" belong to the model as a whole. */
  buildQueryOptions(
    modelOptions?: Values | null,
    options?: Values | null,
    allowed?: string[] | null,
    reservedAllowed?: boolean,
  ): Values {
    const result: Values = script.deepCopy(modelOptions ?? {});
    for (const [key, given] of Object.entries(options ?? {})) {
      if (key.startsWith("$$")) continue;
      if (key[0] === "@") throw new Error(`Parameter ${key} is not supported`);
      if (key.startsWith("vek-") && !reservedAllowed) throw new Error(`Custom query option ${key} is not supported`);
      const isText = (key === "$expand" || key === "$select") && typeof given === "string";
      result[key] = isText ? Parser.parseSystemQueryOption(`${key}=${given}`)[key] : given;
      if (key[0] === "$") checkSystemOption(key, result[key], allowed ?? []);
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

  /** The options themselves if the texts change nothing, otherwise a changed copy. */
  mergeQueryOptions(options: Values | undefined, $orderby?: string, $filter?: string): Values | undefined {
    const changes = Object.entries({ $orderby, $filter }).filter(([name, text]) => text && text !== options?.[name]);
    return changes.length ? { ...script.deepCopy(options), ...Object.fromEntries(changes) } : options;
  },

  /** The options that hold for a path below the binding: those of its entry in "$expand". */
  getQueryOptions(binding: DataBinding, path = "", context?: Context | null): Values | undefined {
    const { mQueryOptions: own, oModel: model, sPath } = binding;
    if (!own) return context?.getQueryOptions(Helper.buildPath(sPath, path));
    const options = queryOptions.optionsBelow(own, path);
    return path && options ? { ...model.mUriParameters, ...options } : options;
  },

  /** What "$expand" says of the path. */
  optionsBelow: (options: Values, path = ""): Values | undefined =>
    queryOptions
      .toMetaPath(path && `/${path}`)
      .split("/")
      .slice(1)
      .reduce((from: Values | undefined, step) => from?.$expand?.[step] || undefined, options),

  /** An absolute data path without its key predicates and list indexes. */
  toMetaPath: (path: string): string => path.replace(/\([^/]*|\/\d+(?=\/|$)/g, ""),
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

export default queryOptions;
