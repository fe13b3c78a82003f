import defineClass, { type Declared } from "vek/ui/base/defineClass";
import DefBase from "../DefBase";

interface PatternBase extends Declared<typeof PatternBase> {}

/** A tile that is repeated to fill a shape. */
const PatternBase = defineClass("vek.gantt.def.pattern.PatternBase").extends(DefBase, {
  library: "vek.gantt",
  properties: {
    tileWidth: { type: "int", defaultValue: 8 },
    tileHeight: { type: "int", defaultValue: 8 },
    backgroundColor: { type: "vek.gantt.ValueSVGPaintServer", defaultValue: "#fff" },
    backgroundFillOpacity: { type: "number", defaultValue: 1 },
  },
  abstract: true,
});

declare global {
  interface VekTypes {
    "vek.gantt.def.pattern.PatternBase": PatternBase;
  }
}

export default PatternBase;
