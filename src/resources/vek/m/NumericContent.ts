import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import pressMembers from "vek/ui/core/pressMembers";
import getText from "./helpers/getText";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";

interface NumericContent extends Declared<typeof NumericContent> {
  _oIcon?: Picture;
}

interface Figure {
  value: string;
  scale: string;
}

const LOAD_STATES = ["Loaded", "Loading", "Failed", "Disabled"];
const NUMBER = /[+\-−]?\p{Nd}(?:[\p{Nd}.,'’٫٬\s]*\p{Nd})?/u;
const DIRECTION_MARKS = /[\u200e\u200f\u202a-\u202e]/g;

/** A key figure: a large value with its scale and trend. */
const NumericContent = defineClass("vek.m.NumericContent").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      value: { type: "string", group: "Data" },
      /** Such as "K"; three characters are shown. */
      scale: { type: "string" },
      /** Whether the value holds its scale, as in "12.5 K". All of that is shown. */
      formatterValue: { type: "boolean", defaultValue: false },
      /** The characters of the value that are shown; with 0 all of them, in smaller letters if need be. */
      truncateValueTo: { type: "int", defaultValue: 0 },
      /** Shows 0 for an empty value. Without it, a figure that nobody knows yet is not taken for one. */
      nullifyValue: { type: "boolean", defaultValue: false },
      indicator: { type: "vek.m.DeviationIndicator", defaultValue: "None" },
      valueColor: { type: "vek.m.ValueColor", defaultValue: "Neutral" },
      icon: { type: "vek.ui.core.URI" },
      state: { type: "vek.m.LoadState", defaultValue: "Loaded" },
      withMargin: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize" },
      /** Fades each new value in. */
      animateTextChange: { type: "boolean", defaultValue: false },
    },
    events: { press: {} },
  },
  {
    ...pressMembers,

    _parseFormattedValue(formatted: string): Figure {
      const text = formatted.replace(DIRECTION_MARKS, "");
      const value = text.match(NUMBER)?.[0];
      return value ? { value, scale: text.replace(value, "").trim() } : { value: text, scale: "" };
    },

    _getFigure(): Figure {
      if (this.getFormatterValue()) return this._parseFormattedValue(this.getValue());
      return { value: this.getValue(), scale: this.getScale() };
    },

    onBeforeRendering() {
      const src = this.getIcon();
      const [id, classes] = [`${this.getId()}-icon-image`, ["vekMNCIconImage", this.getState()]];
      if (!src) this._oIcon?.destroy(true);
      this._oIcon = src ? ImageHelper.getImageControl(id, this._oIcon, this, { src }, classes, LOAD_STATES) : undefined;
    },

    onAfterRendering() {
      const root = this.getDomRef();
      if (!root || !this.getAnimateTextChange()) return;
      if (Configuration.current.getAnimation()) root.animate({ opacity: [root.style.opacity, 1] }, 600);
      root.style.opacity = "";
    },

    /** The whole value, and in words what the arrow and the colour say. */
    getAltText(): string {
      const { value, scale } = this._getFigure();
      const figure = value
        ? `${value} ${scale}`.trim()
        : this.getNullifyValue()
          ? "0"
          : getText("NUMERIC_CONTENT_EMPTY");
      const meanings = [this.getIndicator(), this.getValueColor()].filter((one) => one !== "None" && one !== "Neutral");
      return [figure, ...meanings.map((one) => getText(`NUMERIC_CONTENT_${one.toUpperCase()}`))].join(", ");
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { description: this.getTooltip_AsString() || this.getAltText() };
    },

    exit() {
      this._oIcon?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.NumericContent": NumericContent;
  }
}

export default NumericContent;
