/*
 * Renders a picker into the calendar's content node, or opens it in a popup that is created on
 * first use and then kept in `_oPopup`. The popup reports its closing and passes the Escape key to
 * the calendar, which therefore stays in charge of the picker's state.
 */
import type Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import RenderManager from "vek/ui/core/RenderManager";
import type { ControlEvent } from "vek.util.events";
import type CalendarBase from "./CalendarBase";

/** Puts a calendar's pickers on the screen: over its cells, or in a popup under its header. */
const pickerViews = {
  showInPlace(calendar: CalendarBase, picker: Control): void {
    const content = calendar.getDomRef("content");
    if (!content) return;
    // A picker that is already in place with nothing pending is just made visible again.
    if (picker.getDomRef()?.parentNode !== content || picker._sPending) new RenderManager().render(picker, content);
    picker.getDomRef()?.style.removeProperty("display");
  },

  showInPopup(calendar: CalendarBase, picker: Control): void {
    calendar._oPopup ??= createPopup(calendar);
    const { CenterTop, CenterBottom } = Popup.Dock;
    // Looked up at each opening, so the picker follows a change in the calendar's surroundings.
    picker.toggleStyleClass("vekUiSizeCompact", Boolean(calendar.getDomRef()?.closest(".vekUiSizeCompact")));
    // Using the calendar itself must not close the popup automatically.
    calendar._oPopup.setAutoCloseAreas([calendar.getDomRef() as HTMLElement]);
    calendar._oPopup.setContent(picker).open(0, CenterTop, CenterBottom, calendar._getHeader(), null, "flipfit", true);
  },
};

function createPopup(calendar: CalendarBase): Popup {
  const popup = new Popup().setAutoClose(true).setDurations(0, 0).setNavigationMode("SCOPE");
  popup.attachClosed(() => calendar._closedPickers());
  return Object.assign(popup, {
    _oCalendar: calendar,
    onvekescape: (event: ControlEvent) => calendar.onvekescape(event),
  });
}

export default pickerViews;
