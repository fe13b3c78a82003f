import type AnalyticalBinding from "vek/ui/model/analytics/AnalyticalBinding";
import Format from "vek/viz/api/env/Format";
import Viz, { type PropertyInfo } from "vek/viz/api/metadata/Viz";
import vizProperties, { type Properties, type StyleRule } from "vek/viz/vizProperties";
import script from "vek.util.script";
import type Dimension from "../data/Dimension";
import formatStrings from "../utils/formatStrings";

/** The viz properties that a chart hands to its frame, and those that it shows to apps. */
const chartProperties = {
  /** These belong to properties of the chart. */
  HOSTED: {
    selectionMode: "interaction.selectability.mode",
    selectionBehavior: "interaction.selectability.behavior",
  },

  /** Shares are left to the frame, which writes them as such. */
  defaultsFor(type: string): Properties {
    const isPercentage = type.startsWith("100_");
    const formats = {
      "valueAxis.label.formatString": isPercentage ? "" : formatStrings.valueAxis,
      "valueAxis2.label.formatString": isPercentage ? "" : formatStrings.valueAxis,
      "legend.formatString": formatStrings.legend,
      "sizeLegend.formatString": formatStrings.legend,
      "plotArea.dataLabel.formatString": type === "pie" || type === "donut" ? "" : formatStrings.legend,
      "tooltip.formatString": isPercentage ? "" : formatStrings.tooltip,
    };
    const root: PropertyInfo = { children: Viz.get(`info/${type}`)?.properties };
    const isDeclared = (path: string) =>
      "defaultValue" in path.split(".").reduce((info, name) => info.children?.[name] ?? {}, root);
    const declared = Object.entries(formats).filter(([path]) => isDeclared(path));
    return vizProperties.merge({ interaction: { extraEventInfo: true } }, Object.fromEntries(declared));
  },

  /** Names each style rule that is about one value of a dimension after that value's text. */
  nameRules(properties: Properties, dimensions: Dimension[], binding: AnalyticalBinding): void {
    const named = (rule: StyleRule): StyleRule => {
      const [[name, condition] = [], ...others] = Object.entries(rule.dataContext ?? {});
      const dimension = dimensions.find((one) => one.getName() === name);
      const isAboutValue = script.isPlainObject(condition) && Object.hasOwn(condition, "equal");
      if (rule.displayName || others.length || !dimension || !isAboutValue) return rule;
      for (let index = 0; index < binding.getTotalSize(); index++) {
        const context = binding.getContextByIndex(index);
        if (!context || context.getProperty(name) !== condition.equal) continue;
        const textProperty = dimension._getShownText();
        return { ...rule, displayName: (textProperty ? context.getProperty(textProperty) : null) ?? condition.equal };
      }
      return rule;
    };
    chartProperties.modify(properties, "plotArea.dataPointStyle.rules", (rules) =>
      Array.isArray(rules) ? rules.map(named) : rules,
    );
  },

  /** A copy without the hosted properties, whose format strings have no units. */
  sanitize(properties: Properties): Properties {
    const copy = vizProperties.merge(properties, {});
    for (const path of Object.values(chartProperties.HOSTED)) remove(copy, path.split("."));
    for (const owner of ["plotArea.dataLabel", "tooltip"])
      chartProperties.modify(copy, `${owner}.formatString`, stripUnits);
    return copy;
  },

  /** Replaces the value at a path, if the whole path is there. */
  modify(properties: Properties, path: string, change: (value: unknown) => unknown): void {
    const [key, ...rest] = path.split(".");
    if (!Object.hasOwn(properties, key)) return;
    const value = properties[key];
    if (!rest.length) properties[key] = change(value);
    else if (script.isPlainObject(value)) chartProperties.modify(value, rest.join("."), change);
  },
};

/** Also removes the records that this leaves empty. True if the path was there. */
function remove(properties: Properties, [key, ...rest]: string[]): boolean {
  const value = properties[key];
  if (!rest.length) return Object.hasOwn(properties, key) && delete properties[key];
  if (!script.isPlainObject(value) || !remove(value, rest)) return false;
  if (!Object.keys(value).length) delete properties[key];
  return true;
}

function stripUnits(format: unknown): unknown {
  if (script.isPlainObject(format)) {
    return Object.fromEntries(Object.entries(format).map(([measure, text]) => [measure, stripUnits(text)]));
  }
  const formatter = Format.numericFormatter() as { stripUnit?(text: string): string } | null;
  return typeof format === "string" && formatter?.stripUnit ? formatter.stripUnit(format) : format;
}

export default chartProperties;
