/*
 * Reuses the geometry of Relationship unchanged and overrides only the look: red, with a stroke
 * width of 2. The three getters are constant functions that read neither datum nor configuration,
 * so setting stroke or strokeWidth does not change what they return.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Getter } from "../../attribute";
import Relationship from "./Relationship";

interface SelectedRelationship extends Declared<typeof SelectedRelationship> {}

/** Draws a selected relationship once more, along the same route. */
const SelectedRelationship = defineClass("vek.gantt.shape.ext.rls.SelectedRelationship").extends(
  Relationship,
  {
    library: "vek.gantt",
    properties: {
      stroke: { type: "string" },
      strokeWidth: { type: "int" },
    },
  },
  {
    getStroke: (() => "red") as Getter<string>,
    getFill: (() => "red") as Getter<string>,
    getStrokeWidth: (() => 2) as Getter<number>,
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.rls.SelectedRelationship": SelectedRelationship;
  }
}

export default SelectedRelationship;
