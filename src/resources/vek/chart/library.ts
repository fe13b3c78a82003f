/*
 * Loading this module registers three custom number formats on the shared chart formatter, then
 * exports the library definition with its `api`. The functions there name the chart types and work
 * out which fields a type can show, for which plain field records are first turned into the getter
 * objects that `RoleFitter` is given.
 */
import defineLibrary from "vek/ui/core/defineLibrary";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import Format from "vek/viz/api/env/Format";
import ChartFormatter from "vek/viz/pelto/format/ChartFormatter";
import ChartType from "./ChartType";
import getText from "./getText";
import type { Field } from "./utils/assignFeeds";
import formatStrings from "./utils/formatStrings";
import RoleFitter from "./utils/RoleFitter";

export interface NamedField {
  name: string;
  role?: string;
}

const api = {
  /** The name of each type, in the user's language. */
  getChartTypes(): Record<string, string> {
    return Object.fromEntries(Object.values(ChartType).map((type) => [type, getText(`info/${type}`)]));
  },

  /** Which of the fields a type of chart would show, or else what it lacks. */
  getChartTypeLayout(type: string, dimensions?: NamedField[] | null, measures?: NamedField[] | null) {
    if (!type) throw new Error(`Invalid chart type: ${type}`);
    const { used, error } = RoleFitter.compatible(
      type,
      toFields(dimensions, "Dimension", "category"),
      toFields(measures, "Measure", "axis1"),
    );
    // Kinds that the fitter leaves out become empty lists, and its error record becomes a list of
    // cause and detail pairs, empty when there is no error.
    return {
      dimensions: used.Dimension ?? [],
      measures: used.Measure ?? [],
      errors: Object.entries(error ?? {}).map(([cause, detail]) => ({ cause, detail })),
    };
  },
};

function toFields(entries: NamedField[] | null | undefined, kind: string, defaultRole: string): Field[] {
  // A missing list counts as empty, but an entry without a name throws, with its index in the
  // message.
  return (entries ?? []).map((entry, index) => {
    if (!entry?.name) {
      throw new Error(
        `Invalid ${kind} at [${index}]: ${entry}. ${kind} should be an object of the format{name:'name'}.`,
      );
    }
    // An empty role also gets the default, "category" for dimensions and "axis1" for measures.
    return { getName: () => entry.name, getRole: () => entry.role || defaultRole };
  });
}

const formatter = ChartFormatter.getInstance();
const short = (maxFractionDigits: number) => (value: number) =>
  NumberFormat.getIntegerInstance({ style: "short", maxFractionDigits }).format(value);
formatter.registerCustomFormatter(formatStrings.valueAxis, short(10));
formatter.registerCustomFormatter(formatStrings.legend, short(2));
formatter.registerCustomFormatter(formatStrings.tooltip, (value: number) =>
  NumberFormat.getFloatInstance({ style: "standard", maxFractionDigits: 2 }).format(value),
);
// Called without an argument this reads the current formatter, and with one it sets it. A
// `ChartFormatter` already in place is kept; anything else is replaced.
if (!(Format.numericFormatter() instanceof ChartFormatter)) Format.numericFormatter(formatter);

export default defineLibrary(
  {
    name: "vek.chart",
    dependencies: ["vek.ui.core", "vek.viz"],
    description: "Smart viz control based on Vizframe",
    supportedThemes: [],
    ach: "PELTO-CHART",
    types: [],
  },
  { SelectionMode: { Multi: "MULTIPLE", Single: "SINGLE", None: "NONE" } as const, api },
);
