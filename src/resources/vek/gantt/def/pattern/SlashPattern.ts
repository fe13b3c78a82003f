import defineClass, { type Declared } from "vek/ui/base/defineClass";
import markup from "../markup";
import hatchMarkup from "./hatchMarkup";
import PatternBase from "./PatternBase";

interface SlashPattern extends Declared<typeof SlashPattern> {}

/** Hatching whose lines rise to the right. */
const SlashPattern = defineClass("vek.gantt.def.pattern.SlashPattern").extends(
  PatternBase,
  {
    library: "vek.gantt",
    properties: {
      /** Always follows from the tile's size. */
      path: { type: "string", defaultValue: null },
      stroke: { type: "vek.gantt.ValueSVGPaintServer" },
      strokeWidth: { type: "int", defaultValue: 2 },
    },
  },
  {
    /** The diagonal, and a stroke across each of the other corners, so that tiles join without a gap. */
    getPath(): string {
      const [w, h] = [this.getTileWidth(), this.getTileHeight()];
      return `M-${w / 4},${h / 4} l${w / 2},-${h / 2} M0,${h} l${w},-${h} M${(w / 4) * 3},${(h / 4) * 5} l${w / 2},-${h / 2} `;
    },

    getDefString(): string {
      return hatchMarkup(this, markup`height='${this.getTileHeight()}'`);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.pattern.SlashPattern": SlashPattern;
  }
}

export default SlashPattern;
