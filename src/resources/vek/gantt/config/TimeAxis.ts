import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import defaultHorizons from "./defaultHorizons";
import type TimeHorizon from "./TimeHorizon";
import zoomStrategy, { type ZoomStrategy } from "./zoomStrategy";

interface TimeAxis extends Declared<typeof TimeAxis> {}

/** The time that a chart covers, and how far it zooms. The granularities are keys of the zoom strategy. */
const TimeAxis = defineClass("vek.gantt.config.TimeAxis").extends(Element, {
  library: "vek.gantt",
  properties: {
    planHorizon: { type: "object" as Holding<TimeHorizon>, defaultValue: defaultHorizons.DEFAULT_PLAN_HORIZON },
    /** What is shown first. */
    initHorizon: { type: "object" as Holding<TimeHorizon>, defaultValue: defaultHorizons.DEFAULT_INIT_HORIZON },
    zoomStrategy: { type: "object" as Holding<ZoomStrategy>, defaultValue: zoomStrategy },
    /** The level that is shown at rate 1. */
    granularity: { type: "string", defaultValue: "4day" },
    finestGranularity: { type: "string", defaultValue: "5min" },
    coarsestGranularity: { type: "string", defaultValue: "1month" },
    rate: { type: "float", defaultValue: 1 },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.TimeAxis": TimeAxis;
  }
}

export default TimeAxis;
