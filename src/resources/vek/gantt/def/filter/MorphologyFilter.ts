import defineClass, { type Declared } from "vek/ui/base/defineClass";
import library from "../../library";
import DefBase from "../DefBase";
import markup from "../markup";

const { MorphologyOperator, ColorMatrixValue } = library.def.filter;

interface MorphologyFilter extends Declared<typeof MorphologyFilter> {}

/** A halo around a shape: its outline, grown by the radius and recoloured by the matrix. */
const MorphologyFilter = defineClass("vek.gantt.def.filter.MorphologyFilter").extends(
  DefBase,
  {
    library: "vek.gantt",
    properties: {
      operator: { type: "string", defaultValue: MorphologyOperator.Dilate },
      radius: { type: "string", defaultValue: "2,1" },
      colorMatrix: { type: "string", defaultValue: ColorMatrixValue.AllToWhite },
    },
  },
  {
    getDefString(): string {
      return [
        markup`<filter id='${this.getId()}'>`,
        markup`<feMorphology in='SourceAlpha' result='morphed' operator='${this.getOperator()}' radius='${this.getRadius()}'/>`,
        markup`<feColorMatrix in='morphed' result='recolored' type='matrix' values='${this.getColorMatrix()}'/>`,
        "<feMerge><feMergeNode in='recolored'/><feMergeNode in='SourceGraphic'/></feMerge></filter>",
      ].join("");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.filter.MorphologyFilter": MorphologyFilter;
  }
}

export default MorphologyFilter;
