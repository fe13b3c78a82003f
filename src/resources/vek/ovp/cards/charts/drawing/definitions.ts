import DimensionDefinition from "vek/viz/pelto/data/DimensionDefinition";
import MeasureDefinition from "vek/viz/pelto/data/MeasureDefinition";
import metadata from "../reading/metadata";
import type { PropertyMap } from "../types";
import numberFormats from "./numberFormats";

const { SEMANTICS_KEY, TEXT_KEY, TYPE_KEY } = metadata.constants;

/** The first day of a period, by its property's semantics. A chart itself reads the digits of years, months and days. */
const FIRST_DAYS: Record<string, ((year: number, count: number) => Date) | undefined> = {
  yearquarter: (year, quarter) => new Date(year, quarter * 3 - 3),
  // The first week of a year is the one with the 4th of January.
  yearweek: (year, week) => new Date(year, 0, week * 7 - 3 - ((new Date(year, 0, 4).getDay() + 6) % 7)),
};

/** Makes the entries of a chart's dataset. Names are set afterwards: among the settings, braces would be a binding. */
const definitions = {
  dimension(path: string, properties: PropertyMap): DimensionDefinition {
    const text: string | undefined = properties[path]?.[TEXT_KEY];
    const isDate = properties[path]?.[TYPE_KEY] === "Edm.DateTime" && (!text || text === path);
    const definition = new DimensionDefinition({ identity: path }).setName(metadata.getVekLabel(path, properties));
    definition.bindProperty("value", { path });
    definition.bindProperty("displayValue", {
      path: text || path,
      formatter: isDate ? numberFormats.returnDateFormat : undefined,
    });
    return definition;
  },

  timeDimension(path: string, properties: PropertyMap): DimensionDefinition {
    const definition = definitions.dimension(path, properties).setDataType("date");
    const firstDayOf = FIRST_DAYS[properties[path]?.[SEMANTICS_KEY]];
    if (!firstDayOf) return definition;
    const formatter = (digits?: string) =>
      digits ? firstDayOf(Number(digits.slice(0, 4)), Number(digits.slice(4).replace(/\D/g, ""))) : null;
    definition.bindProperty("value", { path, formatter });
    return definition;
  },

  measure(path: string, properties: PropertyMap, unit = metadata.unitPathOf(path, properties)) {
    const definition = new MeasureDefinition({ identity: path }).setName(metadata.getVekLabel(path, properties));
    definition.bindProperty("value", { path });
    return definition.setUnit(unit);
  },
};

export default definitions;
