import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DefBase from "../DefBase";
import markup from "../markup";

interface RadialGradient extends Declared<typeof RadialGradient> {}

/** Colours that change from a point outwards. The measures are pixels of the drawing. */
const RadialGradient = defineClass("vek.gantt.def.gradient.RadialGradient").extends(
  DefBase,
  {
    library: "vek.gantt",
    properties: {
      cx: { type: "number", defaultValue: 400 },
      cy: { type: "number", defaultValue: 200 },
      r: { type: "number", defaultValue: 300 },
      fx: { type: "number", defaultValue: 400 },
      fy: { type: "number", defaultValue: 200 },
    },
    defaultAggregation: "stops",
    aggregations: { stops: { type: "vek.gantt.def.gradient.Stop", singularName: "stop" } },
  },
  {
    /** Markup that the app has given wins; without stops there is nothing to build. */
    getDefString(): string | null {
      const given: string | null = this.getProperty("defString");
      if (given || !this.getStops().length) return given;
      return [
        markup`<radialGradient id='${this.getId()}' gradientUnits='userSpaceOnUse' cx='${this.getCx()}' cy='${this.getCy()}'`,
        markup` r='${this.getR()}' fx='${this.getFx()}' fy='${this.getFy()}'>`,
        ...this.getStops().map((stop) => stop.getDefString()),
        "</radialGradient>",
      ].join("");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.gradient.RadialGradient": RadialGradient;
  }
}

export default RadialGradient;
