/*
 * Writes the calendar, a separator and the time sliders into one element, with the switch ahead of
 * them if the content has one.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type DateTimeContent from "./DateTimeContent";

const DateTimeContentRenderer = {
  render(output: RenderManager, content: DateTimeContent): void {
    // Null except on a phone, and data-part then gets null too, as no part is singled out.
    const choice = content._getSwitch();
    output.open("div", {
      root: content,
      class: ["vekMDateTimePopupCont", "vekMTimePickerDropDown"],
      "data-part": choice && content._sPart,
    });
    if (choice) output.open("div", { class: "vekMTimePickerSwitch" }).renderControl(choice).close("div");
    output.renderControl(content.getCalendar());
    output.element("div", { class: "vekMTimePickerSep" }, "");
    output.renderControl(content.getTimeSliders()).close("div");
  },
};

export default DateTimeContentRenderer;
