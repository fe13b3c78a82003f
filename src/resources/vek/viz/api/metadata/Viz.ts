/*
 * Answers what a chart type can be fed with and which properties it takes, with their defaults.
 * The bindings come from the table of chart types; the defaults are cut down to the groups that
 * concern the type and turned into a tree.
 */
import script from "vek.util.script";
import chartTypes, { type Binding } from "../../chartTypes";
import vizProperties, { type Properties } from "../../vizProperties";

export interface PropertyInfo {
  defaultValue?: unknown;
  children?: Record<string, PropertyInfo>;
}

export interface VizInfo {
  bindings: Binding[];
  properties: Record<string, PropertyInfo>;
}

const FOR_ALL = ["general", "title", "legend", "sizeLegend", "tooltip", "plotArea", "interaction"];

/** Tells what a type of chart is fed with, and which viz properties it has. */
const Viz = {
  /** @param key "info/" and the type. */
  get(key: string): VizInfo | undefined {
    // Unknown types and keys without the prefix both end in undefined.
    const type = key.startsWith("info/") ? chartTypes[key.slice("info/".length)] : undefined;
    if (!type) return undefined;
    // Property groups share their names with binding ids. A bullet chart binds actualValues and
    // its like instead of valueAxis, so that group has to be added.
    const own = [...FOR_ALL, ...type.bindings.map(({ id }) => id)];
    if (type.look === "bullet") own.push("valueAxis");
    const defaults = Object.entries(vizProperties.merge(vizProperties.DEFAULTS, {}));
    return {
      bindings: type.bindings.map((binding) => ({ ...binding })),
      properties: describe(Object.fromEntries(defaults.filter(([name]) => own.includes(name)))),
    };
  },
};

function describe(defaults: Properties): Record<string, PropertyInfo> {
  return Object.fromEntries(
    Object.entries(defaults).map(([name, value]) => [
      name,
      script.isPlainObject(value) ? { children: describe(value) } : { defaultValue: value },
    ]),
  );
}

export default Viz;
