import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DefBase from "../DefBase";
import markup from "../markup";

interface LinearGradient extends Declared<typeof LinearGradient> {}

/** Colours that change along a line. */
const LinearGradient = defineClass("vek.gantt.def.gradient.LinearGradient").extends(
  DefBase,
  {
    library: "vek.gantt",
    properties: {
      x1: { type: "string", defaultValue: "0" },
      y1: { type: "string", defaultValue: "0" },
      x2: { type: "string", defaultValue: "100" },
      y2: { type: "string", defaultValue: "15" },
    },
    defaultAggregation: "stops",
    aggregations: { stops: { type: "vek.gantt.def.gradient.Stop", singularName: "stop" } },
  },
  {
    getDefString(): string {
      return [
        markup`<linearGradient id='${this.getId()}' x1='${this.getX1()}' y1='${this.getY1()}'`,
        markup` x2='${this.getX2()}' y2='${this.getY2()}'>`,
        ...this.getStops().map((stop) => stop.getDefString()),
        "</linearGradient>",
      ].join("");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.gradient.LinearGradient": LinearGradient;
  }
}

export default LinearGradient;
