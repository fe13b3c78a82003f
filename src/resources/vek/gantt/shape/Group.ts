import defineClass, { type Declared } from "vek/ui/base/defineClass";
import attribute from "./attribute";
import type { Anchors } from "./Shape";
import Shape from "./Shape";

interface Group extends Declared<typeof Group> {}

/** Draws its members for each datum. A member with a data name takes its data from that field of the datum. */
const Group = defineClass("vek.gantt.shape.Group").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "g" },
      RLSAnchors: { type: "any" },
    },
    aggregations: { shapes: { type: "vek.gantt.shape.Shape", singularName: "shape" } },
  },
  {
    /** Relationships meet a group only where its configuration says. */
    getRLSAnchors: attribute.plain<Anchors | null>("RLSAnchors"),
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Group": Group;
  }
}

export default Group;
