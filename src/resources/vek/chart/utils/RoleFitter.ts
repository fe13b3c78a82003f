/*
 * Places dimensions and measures in the bindings that a chart type declares, and turns the result
 * into feed items and field definitions for a frame. Both methods leave the placing to
 * `assignFeeds`: `fit` then builds new objects from it, while `compatible` only reports it. Feeds,
 * contexts and definitions are tied together by field names, so a name has to be unique among a
 * chart's fields.
 */
import StringType from "vek/ui/model/type/String";
import Viz from "vek/viz/api/metadata/Viz";
import FeedItem from "vek/viz/pelto/controls/common/feeds/FeedItem";
import DimensionDefinition from "vek/viz/pelto/data/DimensionDefinition";
import MeasureDefinition from "vek/viz/pelto/data/MeasureDefinition";
import type Dimension from "../data/Dimension";
import type Measure from "../data/Measure";
import TimeDimension from "../data/TimeDimension";
import assignFeeds, { type Assignment, type Field } from "./assignFeeds";
import ChartUtils from "./ChartUtils";
import DateFormatUtil from "./DateFormatUtil";

/** Whoever asks for them destroys the feeds and the definitions. */
export interface FittedFeeds extends Array<FeedItem> {
  /** The dimensions that only tell records apart. */
  _context?: string[];
  /** The fields for which the type has no place. */
  _unused: string[];
  _def: { dim: DimensionDefinition[]; msr: MeasureDefinition[] };
  /** The order in which records have to come, for pages of them to be whole stretches of the axis. */
  _order: string[];
  /**
   * False where a binding is still short of names after filling by order, or where the type has no
   * bindings; items and definitions are built even then.
   */
  _valid: boolean;
}

export interface Compatibility {
  compatible: boolean;
  used: { Dimension?: string[]; Measure?: string[] };
  error: { missing: NonNullable<Assignment["missing"]> } | null;
  /**
   * Can be true together with `compatible`: following the roles broke a binding's minimum or
   * maximum, and filling by order cured it.
   */
  needFix: boolean;
}

const bindingsOf = (type: string) => Viz.get(`info/${type}`)?.bindings ?? [];
const namesIn = (feeds: Assignment["feeds"], member: "role" | "type", wanted: string) =>
  [...feeds].flatMap(([binding, names]) => (binding[member] === wanted ? names : []));

/** Turns dimensions and measures with roles into what a viz frame needs for one type of chart. */
const RoleFitter = {
  fit(
    type: string,
    dimensions: Dimension[],
    measures: Measure[],
    inResult: Dimension[] = [],
    seriesFeed = "color",
  ): FittedFeeds {
    const { feeds, contexts, missing } = assignFeeds(bindingsOf(type), dimensions, measures, seriesFeed);
    // Dimensions of the result that are not charted join the first dimension feed that is no time
    // axis. `push` changes the array inside `feeds`, so this has to come before `taken` is built,
    // or they would get no definition. A feed of Region with City as a further dimension becomes
    // Region, City.
    const further = missing ? [] : inResult.filter((dimension) => !dimensions.includes(dimension));
    const host = [...feeds].find(([binding]) => binding.type === "Dimension" && binding.id !== "timeAxis");
    host?.[1].push(...further.map((dimension) => dimension.getName()));

    // Contexts count as taken, so they get a definition and are not listed as unused although no
    // feed shows them.
    const taken = new Set([...feeds.values(), contexts].flat());
    const isTaken = (field: Field) => taken.has(field.getName());
    const hasCategories = [...feeds.keys()].some(({ role }) => role === "layout.category");
    const items = [...feeds].flatMap(([{ id, type: kind }, names]) =>
      names.length ? new FeedItem({ uid: id, type: kind }).setValues(names) : [],
    );
    return Object.assign(items, contexts.length ? { _context: contexts } : {}, {
      _unused: [...dimensions, ...measures].flatMap((field) => (isTaken(field) ? [] : field.getName())),
      _def: {
        dim: [...dimensions, ...further].filter(isTaken).map((dimension) => defineDimension(dimension, type)),
        msr: measures.filter(isTaken).map(defineMeasure),
      },
      _order: hasCategories ? ["layout.category", "mark.color"].flatMap((role) => namesIn(feeds, "role", role)) : [],
      _valid: !missing,
    });
  },

  // Plain fields will do, but only a `TimeDimension` can fill a time axis; others become contexts
  // there, which `used` does not list.
  compatible(type: string, dimensions: Field[], measures: Field[]): Compatibility {
    const { feeds, needFix, missing } = assignFeeds(bindingsOf(type), dimensions, measures, "color");
    if (missing) return { compatible: false, used: {}, error: { missing }, needFix };
    const usedAs = (kind: string) => namesIn(feeds, "type", kind).filter((name) => name !== assignFeeds.MEASURE_NAMES);
    return {
      compatible: true,
      used: { Dimension: usedAs("Dimension"), Measure: usedAs("Measure") },
      error: null,
      needFix,
    };
  },
};

// Names and labels go through the setters, since braces in a setting would be read as a binding.
function defineDimension(dimension: Dimension, type: string): DimensionDefinition {
  const [name, textProperty, formatter] = [
    dimension.getName(),
    dimension.getTextProperty(),
    dimension.getTextFormatter(),
  ];
  const definition = new DimensionDefinition();
  definition.setIdentity(name).setName(dimension.getLabel() || name);
  // The parts are the value first and then the text, if there is one. With neither formatter nor
  // shown text, `displayValue` stays unbound.
  if (formatter) {
    const parts = (textProperty ? [name, textProperty] : [name]).map((path) => ({ path, type: new StringType() }));
    definition.bindProperty("displayValue", { parts, formatter });
  } else if (dimension._getShownText()) {
    definition.bindProperty("displayValue", { path: textProperty });
  }

  const isOverTime = dimension instanceof TimeDimension && ChartUtils.CONFIG.timeChartTypes.includes(type);
  // Stored days are parsed only for types with a time axis. For other types and units `parse` is
  // undefined and the value is bound as it is; an empty value becomes null instead of being
  // parsed.
  const format = isOverTime ? DateFormatUtil.getInstance(dimension.getTimeUnit()) : null;
  const parse = format ? (text: unknown) => (text ? format.parse(String(text)) : null) : undefined;
  definition.bindProperty("value", { path: name, formatter: parse });
  if (isOverTime) definition.setDataType("Date");
  return definition;
}

function defineMeasure(measure: Measure): MeasureDefinition {
  const name = measure.getName();
  const definition = new MeasureDefinition();
  definition.setIdentity(name).setName(measure.getLabel() || name);
  definition.setFormat(measure.getValueFormat()).setUnit(measure._getUnitName());
  return definition.bindProperty("value", { path: name });
}

export default RoleFitter;
