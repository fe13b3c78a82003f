/*
 * Builds a popover around the given content, with one button to confirm and one to cancel, and
 * hands it to the field as its _popup aggregation. On a desktop some keys confirm as well, through
 * a delegate that is kept on the field. The confirm callback is only called here, and closing the
 * popover after it is left to that callback.
 */
import type Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import Button from "../Button";
import getText from "../helpers/getText";
import sharedText from "../helpers/sharedText";
import Popover from "../Popover";
import ResponsivePopover from "../ResponsivePopover";

interface Field extends Control {
  _oPopoverKeydownEventDelegate?: object | null;
}

/** The popover in which a time is set and then confirmed. @param nameKey Of the text that names it. */
export default function createPickerPopover(
  field: Field,
  content: Control,
  nameKey: string,
  confirm: () => void,
): ResponsivePopover {
  const id = field.getId();
  const popover: ResponsivePopover = new ResponsivePopover(`${id}-RP`, {
    showCloseButton: false,
    showHeader: false,
    placement: "VerticalPreferedBottom",
    beginButton: new Button(`${id}-OK`, { type: "Emphasized", press: confirm }).setText(getText("TIMEPICKER_SET")),
    endButton: new Button(`${id}-Cancel`, { press: () => popover.close() }).setText(getText("TIMEPICKER_CANCEL")),
    content: [content],
    ariaLabelledBy: [sharedText(nameKey)],
  });
  // The inner control need not be a Popover, and these settings are for that class alone.
  if (popover._oControl instanceof Popover) popover._oControl.setShowArrow(false)._bKeepsSize = true;

  if (Device.system.desktop) {
    // Closing gives the focus back to the field.
    const confirmByKey = (event: ControlEvent) => {
      event.preventDefault();
      confirm();
    };
    field._oPopoverKeydownEventDelegate = {
      onvekshow: confirmByKey,
      onvekhide: confirmByKey,
      // Enter confirms only while a column itself is the target, so that on the cancel button it
      // does not confirm.
      onvekenter: (event: ControlEvent) => event.target.matches(".vekMTPColumn") && confirmByKey(event),
    };
    popover.addEventDelegate(field._oPopoverKeydownEventDelegate);
  }
  field.setAggregation("_popup", popover, true);
  return popover;
}
