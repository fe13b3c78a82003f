/*
 * Draws a calendar of hours through the shared renderCalendar; vekUiCalIntHead is added when more
 * than 24 hours need their item header.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarTimeInterval from "./CalendarTimeInterval";
import renderCalendar from "./calendar/renderCalendar";

export default {
  render(output: RenderManager, calendar: CalendarTimeInterval): void {
    renderCalendar(output, calendar, () =>
      output.addClass("vekUiCalInt vekUiCalTimeInt").addClass(calendar._getShowItemHeader() && "vekUiCalIntHead"),
    );
  },
};
