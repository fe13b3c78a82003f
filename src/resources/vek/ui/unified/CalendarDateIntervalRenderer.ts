/*
 * Draws the calendar as CalendarRenderer does, with further classes that depend on the number of
 * days.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarDateInterval from "./CalendarDateInterval";
import CalendarRenderer from "./CalendarRenderer";

export default Renderer.extend(CalendarRenderer, {
  addAttributes(output: RenderManager, calendar: CalendarDateInterval): void {
    output.addClass("vekUiCalInt vekUiCalDateInt");
    output.addClass(calendar._isLarge() && "vekUiCalIntLarge");
    // Can come together with the class before: 36 days exceed both limits.
    output.addClass(calendar._getShowMonthHeader() && "vekUiCalIntHead");
  },
});
