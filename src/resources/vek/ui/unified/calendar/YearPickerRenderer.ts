/*
 * Draws the year picker through the shared renderPicker, with an extra class for the Japanese
 * calendar, whose years carry eras.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import renderPicker from "./renderPicker";
import type YearPicker from "./YearPicker";

export default {
  render(output: RenderManager, picker: YearPicker): void {
    const namesEras = picker.getPrimaryCalendarType() === "Japanese";
    renderPicker(output, picker, `vekUiCalYearPicker${namesEras ? " vekUiCalYearPickerEras" : ""}`);
  },
};
