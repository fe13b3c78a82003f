/*
 * Picks the layout function by the model's layout type, runs it on the sheet and then drops labels
 * with empty text, so a layout may emit a blank title.
 */
import type { Model } from "../model/types";
import layOutBands from "./layOutBands";
import layOutCells from "./layOutCells";
import layOutPoints from "./layOutPoints";
import layOutSlices from "./layOutSlices";
import type { Scene, Sheet } from "./types";

const LAYOUTS = { bands: layOutBands, points: layOutPoints, slices: layOutSlices, cells: layOutCells };

/** Works out the drawing of a model that has points. */
export default function layOut(model: Model, sheet: Sheet): Scene {
  const scene = LAYOUTS[model.type.layout](model, sheet);
  return { ...scene, labels: scene.labels.filter(({ text }) => text) };
}
