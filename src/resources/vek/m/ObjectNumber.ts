/*
 * Defines a control for a number, its unit and a state that is shown by a class and told by a
 * hidden text. Changes of state and alignment patch the drawn element directly instead of drawing
 * it again, so those setters have to leave the same markup behind as the renderer would. The
 * renderer's method for the hidden text serves both ways.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import Renderer from "vek/ui/core/Renderer";
import RenderManager from "vek/ui/core/RenderManager";
import setAttribute from "vek/ui/core/util/setAttribute";
import stateText from "./helpers/stateText";

interface ObjectNumber extends Declared<typeof ObjectNumber> {}

/** A number with its unit, in the colour of its state. */
const ObjectNumber = defineClass("vek.m.ObjectNumber").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      number: { type: "string" },
      unit: { type: "string" },
      /** The older name of `unit`. */
      numberUnit: { type: "string", deprecated: true },
      emphasized: { type: "boolean", defaultValue: true },
      state: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      textAlign: { type: "vek.ui.core.TextAlign", defaultValue: "Begin" },
    },
    associations: { ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" } },
  },
  {
    _sCSSPrefixObjNumberStatus: "vekMObjectNumberStatus",

    setState<This>(this: This, state?: VekTypes["vek.ui.core.ValueState"] | null): This {
      const number = this as ObjectNumber;
      // The old state has to be read before the property changes, since it names the class to be
      // replaced.
      const before = number.getState();
      const node = number.setProperty("state", state, true).getDomRef();
      // Compares what is stored, not the argument, which may be null. Without a drawn element the
      // next drawing shows the new state anyway.
      if (!node || number.getState() === before) return this;
      const prefix = number._sCSSPrefixObjNumberStatus;
      // From "None" to "Error" the class vekMObjectNumberStatusNone becomes
      // vekMObjectNumberStatusError, and a hidden text appears where there was none.
      node.classList.replace(prefix + before, prefix + number.getState());
      // The old text must go first, because the new one has the same id. For the state "None"
      // nothing is written in its place.
      number.getDomRef("state")?.remove();
      const output = new RenderManager();
      number.getRenderer().renderHiddenARIAElement(output, number);
      output.flush(node, true, true);
      // Looks the text up again after the flush, so the label names it only if it is really there.
      setAttribute(node, "aria-labelledby", Configuration.current.getAccessibility() && number.getDomRef("state")?.id);
      return this;
    },

    setTextAlign<This>(this: This, align?: VekTypes["vek.ui.core.TextAlign"] | null): This {
      const number = (this as ObjectNumber).setProperty("textAlign", align, true);
      const value = Renderer.getTextAlign(number.getTextAlign(), number.getTextDirection());
      // The drawn element is patched in place. An empty result from the renderer's helper falls
      // back to the name of the alignment.
      if (number.bOutput) number.getDomRef()?.style.setProperty("text-align", value || number.getTextAlign());
      return this;
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const state = stateText(this.getState());
      // Empty parts are dropped before joining, so "12" with the unit "EUR" and no state text
      // gives "12 EUR" without a trailing space. The older numberUnit counts only while unit is
      // empty.
      return {
        description: [this.getNumber(), this.getUnit() || this.getNumberUnit(), state].filter(Boolean).join(" "),
      };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ObjectNumber": ObjectNumber;
  }
}

export default ObjectNumber;
