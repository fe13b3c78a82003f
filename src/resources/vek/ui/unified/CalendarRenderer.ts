/*
 * Draws a calendar through the shared renderCalendar, with a callback that adds the state classes
 * and then calls the addAttributes hook.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Calendar from "./Calendar";
import renderCalendar from "./calendar/renderCalendar";

const CalendarRenderer = {
  render(output: RenderManager, calendar: Calendar): void {
    // An arrow function keeps `this` on the renderer in use, so an overriding addAttributes is
    // reached.
    const addAttributes = () => {
      output.addClass(calendar._getGrids().length > 1 && "vekUiCalMulti");
      output.addClass(calendar.getWidth() && "vekUiCalWidth");
      output.addClass(calendar._getSecondaryCalendarType() && "vekUiCalSecType");
      this.addAttributes(output, calendar);
    };
    // The month picker is passed along until the length of the names has been checked.
    renderCalendar(
      output,
      calendar,
      addAttributes,
      calendar._bNamesLengthChecked ? undefined : calendar._getMonthPicker(),
    );
  },

  /** For derived renderers. */
  addAttributes(_output: RenderManager, _calendar: Calendar): void {},
};

export default CalendarRenderer;
