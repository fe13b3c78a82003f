import type { Value, Values } from "../../../types";
import Helper from "./_Helper";

/** Writes a map of query options, with "$expand" as a map and "$select" as a list, as text. */
const queryString = {
  /** @param dropSystemOptions For changes, which take custom options only. */
  buildQueryString: (options?: Values, dropSystemOptions?: boolean): string =>
    Helper.buildQuery(queryString.convertQueryOptions(options, dropSystemOptions)),

  convertQueryOptions(options?: Values, dropSystemOptions?: boolean): Values {
    const wanted = Object.entries(options ?? {}).filter(([name]) => !(dropSystemOptions && name[0] === "$"));
    return Object.fromEntries(wanted.map(([name, value]) => [name, convertOption(name, value)]));
  },

  convertExpand(expand: Value): string {
    if (!Helper.isObject(expand)) throw new Error("$expand must be a valid object");
    return Object.entries<Value>(expand)
      .map(([path, options]) => (Helper.isObject(options) ? queryString.convertExpandOptions(path, options) : path))
      .join(",");
  },

  convertExpandOptions(path: string, options: Values): string {
    const items = Object.entries(queryString.convertQueryOptions(options)).map(([name, value]) => `${name}=${value}`);
    return items.length ? `${path}(${items.join(";")})` : path;
  },
};

function convertOption(name: string, value: Value): Value {
  if (name === "$expand") return queryString.convertExpand(value);
  if (name === "$select") return String(value);
  if (name[0] !== "$" || name === "$filter" || name === "$orderby") return value;
  throw new Error(`Unsupported system query option ${name}`);
}

export default queryString;
