import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface AnalysisObject extends Declared<typeof AnalysisObject> {}

/** Stands in a feed for a dimension, a measure, or the names of the measures. */
const AnalysisObject = defineClass("vek.viz.pelto.controls.common.feeds.AnalysisObject").extends(
  Element,
  {
    library: "vek.viz",
    properties: {
      /** The identity of the dataset's definition. */
      uid: { type: "string" },
      name: { type: "string" },
      /** "Dimension", "Measure", or "MND" for the names of the measures. */
      type: { type: "string" },
    },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.viz.pelto.controls.common.feeds.AnalysisObject": AnalysisObject;
  }
}

export default AnalysisObject;
