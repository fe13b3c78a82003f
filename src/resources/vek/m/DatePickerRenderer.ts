/*
 * Writes a date field by filling in steps of the inherited input renderer. What it writes depends
 * on the picker's state, such as whether it can be changed and whether its popup is open.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type DatePicker from "./DatePicker";
import getText from "./helpers/getText";
import InputBaseRenderer from "./InputBaseRenderer";
import pickerField from "./picker/pickerField";

const DatePickerRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(output: RenderManager, picker: DatePicker): void {
    output.addClass("vekMDP").addClass(picker._isChangeable() && "vekMInputVH");
  },

  writeInnerValue(output: RenderManager, picker: DatePicker): void {
    // The text in the display format, or the refused text as it is; `value` itself may be in
    // another format.
    output.writeAttributeEscaped("value", picker._getShownText());
  },

  writeInnerAttributes(output: RenderManager, picker: DatePicker): void {
    output.attributes({ autocomplete: "off", readonly: picker._bMobile && picker._isChangeable() && "readonly" });
  },

  writeInnerContent(output: RenderManager, picker: DatePicker): void {
    pickerField.writeIcon(output, picker, this._getIcon());
  },

  // A method of its own, so that a derived renderer can show another icon.
  _getIcon: (): string => "vek-icon://appointment-2",

  getAriaRole: (_picker: DatePicker): string | undefined => "combobox",

  getDescribedByAnnouncement(picker: DatePicker): string {
    return `${getText("DATEPICKER_DATE_TYPE")} ${InputBaseRenderer.getDescribedByAnnouncement(picker)}`;
  },

  getAccessibilityState(picker: DatePicker): AriaState {
    // Later entries win. Where picking replaces typing, the input is readonly only to stop the
    // keyboard, so the ARIA state still calls it changeable.
    return {
      ...InputBaseRenderer.getAccessibilityState.call(this, picker),
      ...pickerField.ariaState(`${picker.getId()}-cal`, picker._isOpen()),
      ...(picker._bMobile && picker._isChangeable() && { readonly: false }),
    };
  },
});

export default DatePickerRenderer;
