import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import keys from "./keys";

interface ObjectType extends Declared<typeof ObjectType> {}

/** A kind of row; a row names it in its field `type`. */
const ObjectType = defineClass("vek.gantt.config.ObjectType").extends(Element, {
  library: "vek.gantt",
  properties: {
    key: { type: "string", defaultValue: null },
    description: { type: "string", defaultValue: null },
    mainChartSchemeKey: { type: "string", defaultValue: keys.DEFAULT_MAIN_CHART_SCHEME_KEY },
    expandedChartSchemeKeys: { type: "string[]", defaultValue: [] },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.ObjectType": ObjectType;
  }
}

export default ObjectType;
