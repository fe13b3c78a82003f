/*
 * Draws the field of a time picker on top of what MaskInputRenderer writes, adding an icon, the
 * combobox role and a hidden description. The accessibility state points at that description by
 * its id, so writeInnerContent and getAccessibilityState must keep the same suffix.
 */
import LabelEnablement from "vek/ui/core/LabelEnablement";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import MaskInputRenderer from "./MaskInputRenderer";
import pickerField from "./picker/pickerField";
import type TimePicker from "./TimePicker";

const hasLabels = (picker: TimePicker) => LabelEnablement.getReferencingLabels(picker).length > 0;
/**
 * Decides the description's wording, the call that renders the label and the reference to that
 * label. The three have to agree, or the field would refer to an element without content of its
 * own.
 */
const announcesPlaceholder = (picker: TimePicker) => hasLabels(picker) && picker.getProperty("placeholder") !== "";

const TimePickerRenderer = Renderer.extend(MaskInputRenderer, {
  CSS_CLASS: "vekMTimePicker",

  addOuterClasses(output: RenderManager, picker: TimePicker): void {
    output.addClass(this.CSS_CLASS).addClass(picker._isChangeable() && "vekMInputVH");
    output.addClass(picker._isOpen() && "vekMTPInputActive");
  },

  writeInnerAttributes(output: RenderManager, picker: TimePicker): void {
    MaskInputRenderer.writeInnerAttributes.call(this, output, picker);
    // The numeric keyboard is asked for while the picker has a masked text; otherwise the value is
    // falsy.
    output.attributes({ inputmode: picker._oMaskedText && "numeric" });
  },

  writeInnerContent(output: RenderManager, picker: TimePicker): void {
    const tooltip = ValueStateSupport.enrichTooltip(picker, picker.getTooltip_AsString());
    // A labelled picker with an empty placeholder gets the text that includes its format. Without
    // a label, or with a placeholder such as HH:mm, it gets the plain one.
    const kind =
      hasLabels(picker) && !announcesPlaceholder(picker)
        ? picker._oResourceBundle.getText("TIMEPICKER_WITH_PH_SCREENREADER_TAG", [picker._getFormat()])
        : picker._oResourceBundle.getText("TIMEPICKER_SCREENREADER_TAG");
    const style = { visibility: "hidden", display: "none" };
    pickerField.writeIcon(output, picker, "vek-icon://time-entry-request");
    output.element("span", { id: `${picker.getId()}-descr`, style }, tooltip ? `${tooltip}. ${kind}` : kind);
  },

  getAriaRole: (_picker: TimePicker): string | undefined => "combobox",

  renderAriaLabelledBy(output: RenderManager, picker: TimePicker): void {
    if (announcesPlaceholder(picker)) MaskInputRenderer.renderAriaLabelledBy.call(this, output, picker);
  },

  getAccessibilityState(picker: TimePicker): AriaState {
    const id = picker.getId();
    return {
      ...pickerField.ariaState(`${id}-sliders`, picker._isOpen()),
      describedby: { value: `${id}-descr`, append: true },
      ...(announcesPlaceholder(picker) && { labelledby: { value: `${id}-labelledby`, append: true } }),
      ...(picker.getValueState() === "Error" && { invalid: true }),
    };
  },
});

export default TimePickerRenderer;
