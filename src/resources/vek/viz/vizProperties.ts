import script from "vek.util.script";

export type Properties = Record<string, unknown>;

/** One text, or one for each measure. */
export type FormatString = string | Record<string, string> | null;

export interface StyleRule {
  callback?: (dataContext: Record<string, unknown>) => unknown;
  /** Conditions by dimension or measure; of a list, one record has to hold. */
  dataContext?: Record<string, unknown> | Record<string, unknown>[];
  properties?: { color?: string; lineColor?: string; lineType?: string; pattern?: string };
  displayName?: string;
}

function feed(isTitled: boolean) {
  return {
    visible: true,
    title: { visible: isTitled, text: null as string | null },
    label: { visible: true, formatString: null as FormatString },
  };
}

const DEFAULTS = {
  general: { groupData: true },
  title: { visible: true, text: "" },
  legend: { visible: true, isScrollable: true, formatString: null as FormatString },
  sizeLegend: { visible: true, formatString: null as FormatString },
  tooltip: { visible: true, formatString: null as FormatString },
  plotArea: {
    /** Without a word on them, labels stand where there is room. */
    dataLabel: { visible: null as boolean | null, formatString: null as FormatString },
    dataPointStyle: { rules: [] as StyleRule[] },
    window: { start: null as string | null, end: null as string | null },
  },
  interaction: {
    noninteractiveMode: false,
    selectability: {
      mode: "MULTIPLE",
      behavior: "DATAPOINT",
      legendSelection: true,
      axisLabelSelection: true,
      plotLassoSelection: true,
      plotStdSelection: true,
    },
  },
  valueAxis: feed(true),
  valueAxis2: feed(true),
  categoryAxis: feed(false),
  categoryAxis2: feed(false),
  timeAxis: feed(false),
  bubbleWidth: feed(false),
  color: feed(false),
  size: feed(true),
};

export type Options = typeof DEFAULTS;
export type FeedOptions = Options["valueAxis"];

/** The nested settings of a chart's look and behaviour. */
const vizProperties = {
  DEFAULTS: DEFAULTS as Readonly<Options>,

  /** A deep copy of the first with the second laid over it. A key with dots is a path; lists are replaced whole. */
  merge(base: Properties, change: Properties): Properties {
    return layOver(layOver({}, base, false), change, false);
  },

  /** The settings in force: null stands for the default, and a bullet chart's axis also answers to its feed's name. */
  resolve(given: Properties): Options {
    const options = layOver(layOver({}, DEFAULTS, false), given, true);
    return layOver(options, { valueAxis: given.actualValues }, true) as Options;
  },
};

function layOver(target: Properties, source: Properties, skipsNull: boolean): Properties {
  for (const [path, value] of Object.entries(source)) {
    if (value === undefined || (skipsNull && value === null)) continue;
    const [key, ...rest] = path.split(".");
    if (key === "__proto__") continue;
    const inner = rest.length ? { [rest.join(".")]: value } : value;
    const before = target[key];
    if (!script.isPlainObject(inner)) target[key] = script.deepCopy(inner);
    // Its keys are the names of measures, which may hold dots.
    else if (key === "formatString") target[key] = { ...(script.isPlainObject(before) && before), ...inner };
    else target[key] = layOver(script.isPlainObject(before) ? before : {}, inner, skipsNull);
  }
  return target;
}

export default vizProperties;
