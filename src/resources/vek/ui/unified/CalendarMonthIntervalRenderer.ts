/*
 * Draws a calendar of months through the shared renderCalendar, which takes a callback for the
 * classes; vekUiCalIntHead depends on the item header being shown.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarMonthInterval from "./CalendarMonthInterval";
import renderCalendar from "./calendar/renderCalendar";

export default {
  render(output: RenderManager, calendar: CalendarMonthInterval): void {
    renderCalendar(output, calendar, () =>
      output.addClass("vekUiCalInt vekUiCalMonthInt").addClass(calendar._getShowItemHeader() && "vekUiCalIntHead"),
    );
  },
};
