/*
 * Defines the label control and what a press on it does when the browser does not lead to a field
 * by itself. Text and tooltip changes are also written straight to the existing DOM node, which
 * must match what LabelRenderer writes. LabelEnablement is applied to the finished class and ties
 * the label to its field.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import LabelEnablement, { type Labelling } from "vek/ui/core/LabelEnablement";
import setAttribute from "vek/ui/core/util/setAttribute";
import type { ControlEvent } from "vek.util.events";

/**
 * `Labelling` types the members that come from LabelEnablement and not from the class body, such
 * as `getLabelForRendering`.
 */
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
      // `getText` is read again after the change, so null or undefined is judged by the value the
      // property really took. Without a DOM node only the property is set.
      label.setTextProperty("text", text).getDomRef()?.classList.toggle("vekMLabelNoText", !label.getText());
      return this;
    },

    setTooltip<This>(this: This, tooltip?: VekTypes["vek.ui.core.TooltipBase"] | string | null): This {
      const label = (this as Label).setAggregation("tooltip", tooltip, true);
      // Puts the new tooltip into the `title` attribute directly, the same attribute the renderer
      // fills.
      setAttribute(label.getDomRef(), "title", label.getTooltip_AsString());
      return this;
    },

    /** The browser leads to fields alone. A box or a switch is set as by a press on itself, and others get the focus. */
    ontap(event: ControlEvent): void {
      const node = this.getDomRef() as HTMLLabelElement | null;
      const target = ElementRegistry.byId(this.getLabelForRendering()) as Control | undefined;
      // If the browser has found a form element for the label (`control`), it moves the focus
      // itself. `field` then stays undefined and the method ends.
      const field = node?.control ? undefined : target?.getFocusDomRef();
      // A marked event has been dealt with elsewhere; marking it below tells other handlers the
      // same.
      if (!field || event.isMarked()) return;
      event.setMarked();
      field.focus();
      if (field.matches("[role=checkbox], [role=radio], [role=switch]")) field.click();
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { description: this.getText() };
    },
  },
);

// Must run before a label is rendered, since LabelRenderer calls the methods the class gains here.
LabelEnablement.enrich(Label);

declare global {
  interface VekTypes {
    "vek.m.Label": Label;
  }
}

export default Label;
