import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface BaseControl extends Declared<typeof BaseControl> {}

/** Base class of the controls that show a chart. */
const BaseControl = defineClass("vek.viz.pelto.controls.common.BaseControl").extends(
  Control,
  {
    abstract: true,
    library: "vek.viz",
    properties: {
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: "100%" },
      height: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: "20rem" },
      /** Names the family of apps that the chart belongs to. All are drawn alike. */
      uiConfig: { type: "object" },
    },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.viz.pelto.controls.common.BaseControl": BaseControl;
  }
}

export default BaseControl;
