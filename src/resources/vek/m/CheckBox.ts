/*
 * A check box that changes its state in the page directly instead of being drawn again. A tap goes
 * through `setSelected`, which stores the value and updates the input, the mark and the ARIA
 * state, and then fires `select`. A third state, "mixed", lies beside the `selected` property:
 * `_showShare` sets it, and the next `setSelected` ends it.
 */
import bindingFaults from "vek/ui/base/bindingFaults";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import type { ControlEvent } from "vek.util.events";
import markMembers from "./input/markMembers";
import Label from "./Label";
import "./library";

interface CheckBox extends Declared<typeof CheckBox> {
  /**
   * Set by `_showShare` and cleared by `setSelected`. The renderer reads it, so a new drawing
   * keeps the mixed look.
   */
  _bIsMixed?: boolean;
  _iTabIndex?: number;
}

/** A box that the user ticks or clears, with a text beside it. */
const CheckBox = defineClass("vek.m.CheckBox").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      selected: { type: "boolean", group: "Data", defaultValue: false },
      enabled: { type: "boolean", defaultValue: true },
      editable: { type: "boolean", defaultValue: true },
      name: { type: "string" },
      text: { type: "string" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      width: { type: "vek.ui.core.CSSSize", defaultValue: "" },
      valueState: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      /** Whether the box looks pressed while it is. */
      activeHandling: { type: "boolean", defaultValue: true },
    },
    aggregations: { _label: { type: "vek.m.Label", multiple: false, visibility: "hidden" } },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
    },
    events: { select: { parameters: { selected: { type: "boolean" } } } },
  },
  {
    ...markMembers,

    // The label is made at the first drawing and reused at later ones, taking over the current
    // text and direction each time.
    onBeforeRendering() {
      const label = this.getAggregation<Label | null>("_label") ?? new Label(`${this.getId()}-label`);
      label.setProperty("text", this.getText(), true).setProperty("textDirection", this.getTextDirection(), true);
      this.setAggregation("_label", label, true);
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const box = (this as CheckBox).setProperty("selected", selected, true);
      box._bIsMixed = undefined;
      // Before the first drawing there is no input to update, and the stored property is enough
      // for the renderer.
      const input = box.bOutput && (box.getDomRef("CB") as HTMLInputElement | null);
      if (!input) return this;
      // The value is read back from the property, since the argument may be null or undefined.
      // `defaultChecked` sets the `checked` attribute, so a reset of the surrounding form returns
      // to this state too.
      input.checked = input.defaultChecked = box.getSelected();
      box.getDomRef("CbBg")?.classList.toggle("vekMCbMarkChecked", input.checked);
      box.getDomRef()?.setAttribute("aria-checked", String(input.checked));
      return this;
    },

    /** For a box that stands for many: all are selected, none is, or some are. */
    _showShare(share: boolean | "mixed"): void {
      // This has to come first, because it clears the mixed state. For "mixed" it stores false,
      // takes the mark off and writes "false"; the lines below then put the mark back and write
      // "mixed".
      this.setSelected(share === true);
      if (share !== "mixed") return;
      this._bIsMixed = true;
      this.getDomRef("CbBg")?.classList.add("vekMCbMarkChecked");
      this.getDomRef()?.setAttribute("aria-checked", share);
    },

    // The event is marked even if the box is disabled or read-only. A mixed box counts as not
    // selected, so a tap on it selects it.
    ontap(event: ControlEvent) {
      event.setMarked();
      if (!this.getEnabled() || !this.getEditable()) return;
      this.focus();
      const selected = !this.getSelected();
      this.setSelected(selected);
      bindingFaults.tellOfLostEntry(this, "selected");
      // Fired after the property has changed, so a listener that calls `getSelected` gets the new
      // value.
      this.fireSelect({ selected });
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return this._describeAs("checkbox");
    },
  },
);

// This changes methods on the finished prototype, so it has to follow the class definition.
EnabledPropagator.call(CheckBox.prototype);

declare global {
  interface VekTypes {
    "vek.m.CheckBox": CheckBox;
  }
}

export default CheckBox;
