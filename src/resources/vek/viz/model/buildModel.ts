/*
 * Builds a chart's model in steps: arrange creates the categories, series and points, then stack
 * and paintModel are run on that same object, and what they return is not used.
 */
import type { ChartType } from "../chartTypes";
import type { Options } from "../vizProperties";
import arrange from "./arrange";
import paintModel, { type Hues } from "./paintModel";
import stack from "./stack";
import type { Feeds, Model, Table, Wording } from "./types";

/** Works out what a chart shows. */
export default function buildModel(
  source: { type: ChartType; options: Options; table: Table; feeds: Feeds; hues: Hues },
  wording: Wording,
): Model {
  const model = arrange(source.type, source.options, source.table, source.feeds, wording);
  stack(model);
  paintModel(model, source.hues, wording);
  return model;
}
