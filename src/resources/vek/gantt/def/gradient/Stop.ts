import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DefBase from "../DefBase";
import markup from "../markup";

interface Stop extends Declared<typeof Stop> {}

/** A colour of a gradient, and where it is reached. */
const Stop = defineClass("vek.gantt.def.gradient.Stop").extends(
  DefBase,
  {
    library: "vek.gantt",
    properties: {
      offSet: { type: "string", defaultValue: "5%" },
      stopColor: { type: "vek.gantt.ValueSVGPaintServer", defaultValue: "#FFFFFF" },
    },
  },
  {
    getDefString(): string {
      return markup`<stop id='${this.getId()}' offset='${this.getOffSet()}' stop-color='${this.getStopColor()}' />`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.gradient.Stop": Stop;
  }
}

export default Stop;
