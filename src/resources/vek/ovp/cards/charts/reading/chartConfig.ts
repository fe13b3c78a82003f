/*
 * Loads the chart configuration on first use and keeps it under a global name, where every later
 * call finds it. Entries that only refer to another are replaced in that shared object by a copy
 * of their target when they are asked for.
 */
import resources from "vek/ui/loader/resources";
import log from "vek.util.log";
import objects from "vek.util.objects";
import script from "vek.util.script";
import type { Expression } from "../../annotations/vocabulary";
import messages from "../errorMessages";
import type { ChartTypeEntry } from "../types";
import attributes from "./attributes";

type Configuration = Record<string, ChartTypeEntry | undefined>;

const GLOBAL_NAME = "vek.ovp.cards.charts.config";

/** How each chart type of the annotations is drawn. The file is read once for the page. */
const chartConfig = {
  getConfig,

  /** The first entry with a section that is drawn as that type. */
  entryFor(vizType: string): ChartTypeEntry | undefined {
    // Resolves every entry on the way, so one that borrows its sections can match too. The order
    // of the keys in the file decides between several matches.
    return Object.keys(load())
      .map(resolve)
      .find((entry) => entry?.default?.type === vizType || entry?.time?.type === vizType);
  },
};

/**
 * Entries got this way may still be bare references; only a call with a chart type resolves its
 * entry.
 */
function getConfig(): Configuration;
function getConfig(chartType: Expression): ChartTypeEntry;
function getConfig(chartType?: Expression): Configuration | ChartTypeEntry {
  const configuration = load();
  if (!chartType) return configuration;
  const name = attributes.memberOf(chartType);
  // Both error cases are logged and end in an empty entry, so the caller gets an object to read
  // from.
  if (name === undefined) log.error(messages.CARD_ERROR + messages.INVALID_CHARTTYPE + messages.ANNO_REF);
  else if (Object.hasOwn(configuration, name)) return resolve(name) ?? {};
  else log.error(`${messages.INVALID_CONFIG}${name} ${messages.CONFIG_JSON}`);
  return {};
}

function resolve(name: string): ChartTypeEntry | undefined {
  const configuration = load();
  // Follows one step. The deep copy keeps the two entries apart: a change to one leaves the other
  // as it was.
  const target = configuration[configuration[name]?.reference ?? ""];
  if (target) configuration[name] = script.deepCopy(target);
  return configuration[name];
}

function load(): Configuration {
  // After a failed read, the empty configuration is stored as well, so the file is not asked for
  // again.
  if (!objects.getObject(GLOBAL_NAME)) objects.setObject(GLOBAL_NAME, readFile());
  return objects.getObject(GLOBAL_NAME);
}

function readFile(): Configuration {
  try {
    return resources.loadResource<Configuration>("vek/ovp/cards/charts/config.json", { dataType: "json" }) ?? {};
  } catch (error) {
    log.error(messages.CONFIG_LOAD_ERROR + error);
    return {};
  }
}

export default chartConfig;
