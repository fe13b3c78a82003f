import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import barMembers, { type BarState } from "./bar/barMembers";
import HBox from "./HBox";

interface Bar extends Declared<typeof Bar>, BarState {
  _oflexBox?: HBox;
}

/** A bar with three areas; the middle one stays centred as long as the others leave it room. */
const Bar = defineClass("vek.m.Bar").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.m.IBar"],
    designTime: true,
    properties: {
      design: { type: "vek.m.BarDesign", defaultValue: "Auto" },
      translucent: { type: "boolean", defaultValue: false },
      /** Lays the middle content out as the items of a flex box. */
      enableFlexBox: { type: "boolean", defaultValue: false },
    },
    aggregations: {
      contentLeft: { singularName: "contentLeft" },
      contentMiddle: { singularName: "contentMiddle" },
      contentRight: { singularName: "contentRight" },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
  },
  {
    ...barMembers,

    /** The box only shows the middle content, which stays the bar's. */
    _getFlexBox(): HBox {
      if (!this._oflexBox) {
        this._oflexBox = new HBox(`${this.getId()}-BarPH`, { alignItems: "Center" }).addStyleClass("vekMBarPH");
        Object.assign(this._oflexBox, { getItems: () => this.getContentMiddle() });
        this._oflexBox.setParent(this, null, true);
      }
      return this._oflexBox;
    },

    exit() {
      this._oflexBox?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Bar": Bar;
  }
}

export default Bar;
