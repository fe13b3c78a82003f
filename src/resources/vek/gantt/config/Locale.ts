import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type TimeHorizon from "./TimeHorizon";

interface Locale extends Declared<typeof Locale> {}

/** The time zone in which times are shown. The data themselves are in UTC. */
const Locale = defineClass("vek.gantt.config.Locale").extends(Element, {
  library: "vek.gantt",
  properties: {
    timeZone: { type: "string", defaultValue: "UTC" },
    /** hhmmss */
    utcdiff: { type: "string", defaultValue: "000000" },
    utcsign: { type: "string", defaultValue: "+" },
    /** The periods of daylight saving, in the zone's standard time. */
    dstHorizons: { type: "object[]" as Holding<TimeHorizon[]>, defaultValue: [] },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.Locale": Locale;
  }
}

export default Locale;
