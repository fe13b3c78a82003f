import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import LabelEnablement, { type Labelling } from "vek/ui/core/LabelEnablement";
import setAttribute from "vek/ui/core/util/setAttribute";

interface Label extends Declared<typeof Label>, Labelling {}

/** The caption of a field, on one line. */
const Label = defineClass("vek.m.Label").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.Label", "vek.ui.core.IShrinkable"],
    properties: {
      design: { type: "vek.m.LabelDesign", defaultValue: "Standard" },
      text: { type: "string", defaultValue: "" },
      textAlign: { type: "vek.ui.core.TextAlign", defaultValue: "Begin" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      width: { type: "vek.ui.core.CSSSize" },
      required: { type: "boolean", defaultValue: false },
    },
    associations: { labelFor: {} },
  },
  {
    setText<This>(this: This, text?: string | null): This {
      const label = this as Label;
      if (text === label.getText()) return this;
      label.setTextProperty("text", text).getDomRef()?.classList.toggle("vekMLabelNoText", !label.getText());
      return this;
    },

    setTooltip<This>(this: This, tooltip?: VekTypes["vek.ui.core.TooltipBase"] | string | null): This {
      const label = (this as Label).setAggregation("tooltip", tooltip, true);
      setAttribute(label.getDomRef(), "title", label.getTooltip_AsString());
      return this;
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { description: this.getText() };
    },
  },
);

LabelEnablement.enrich(Label);

declare global {
  interface VekTypes {
    "vek.m.Label": Label;
  }
}

export default Label;
