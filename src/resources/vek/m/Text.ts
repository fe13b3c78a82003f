import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";

interface Text extends Declared<typeof Text> {}

/** Running text. It keeps its line breaks. */
const Text = defineClass("vek.m.Text").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.IShrinkable"],
    properties: {
      text: { type: "string", defaultValue: "", bindable: "bindable" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      textAlign: { type: "vek.ui.core.TextAlign", defaultValue: "Begin" },
      wrapping: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize" },
      /** More lines are cut off with an ellipsis; 0 shows all. */
      maxLines: { type: "int" },
    },
  },
  {
    setText<This>(this: This, text?: string | null): This {
      (this as Text).setTextProperty("text", text);
      return this;
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { description: this.getText() };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Text": Text;
  }
}

export default Text;
