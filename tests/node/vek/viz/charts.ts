/*
 * Turns plain columns into a chart's model and scene for the tests. `tableOf` sorts columns into
 * dimensions and measures, `modelOf` resolves feeds and properties against that table, and
 * `sceneOf` lays the model out. Wording and text widths are fixed here, so that expected texts and
 * label counts depend neither on fonts nor on the machine's time zone.
 */
import chartTypes, { type ChartType } from "vek/viz/chartTypes";
import layOut from "vek/viz/layout/layOut";
import buildModel from "vek/viz/model/buildModel";
import columns from "vek/viz/model/columns";
import resolveFeeds from "vek/viz/model/resolveFeeds";
import type { Model, Table, Wording } from "vek/viz/model/types";
import vizProperties, { type Properties } from "vek/viz/vizProperties";

const UNITS = {
  year: "numeric",
  month: "short",
  day: "numeric",
  hour: "2-digit",
  minute: "2-digit",
  second: "2-digit",
};

export const wording: Wording = {
  text: (key, values = []) => [key, ...values].join(" "),
  number: String,
  percent: (share) => `${Math.round(share * 100)}%`,
  date: (time, units) =>
    new Date(time).toLocaleString("en-GB", {
      ...Object.fromEntries(units.map((unit) => [unit, UNITS[unit]])),
      timeZone: "UTC",
    }),
};

/**
 * Seven pixels for each character. The label counts that the layout tests expect rest on this
 * number.
 */
export const measure = (text: string) => text.length * 7;

/** Columns with a capital letter are dimensions, the others measures, whose units are in the column "Unit". */
export function tableOf(data: Record<string, unknown[]>): Table {
  const all = Object.entries(data).map(([id, values]) => ({ id, name: id, values }));
  const isDimension = ({ id }: { id: string }) => /^[A-Z]/.test(id);
  // The first column sets the length, so the data needs at least one column, and the others should
  // be as long. `Unit` starts with a capital letter and is thus a dimension itself.
  return {
    length: all[0].values.length,
    firstRow: 0,
    dimensions: all.filter(isDimension).map((column) => ({ ...column, values: columns.shareDates(column.values) })),
    measures: all.flatMap((column) =>
      isDimension(column)
        ? []
        : {
            ...column,
            values: column.values.map(columns.toNumber),
            unitOf: data.Unit && ((row: number) => String(data.Unit[row])),
          },
    ),
  };
}

export function modelOf(
  key: string,
  data: Record<string, unknown[]>,
  fed: Record<string, string>,
  given: Properties = {},
): Model {
  const type = chartTypes[key] as ChartType;
  const table = tableOf(data);
  // Splitting at commas also cuts names that contain one: `net, EUR, y` arrives in three pieces,
  // and `resolveFeeds` has to find the two columns in them.
  const feeds = resolveFeeds(
    type,
    Object.entries(fed).map(([id, names]) => ({ id, names: names.split(",") })),
    table,
  );
  const options = vizProperties.resolve(vizProperties.merge({}, given));
  return buildModel({ type, table, feeds, options, hues: new Map() }, wording);
}

export function sceneOf(model: Model, width = 600, height = 300) {
  return layOut(model, { width, height, measure, wording, scrollTo: () => 0, mayNameSeries: true });
}
