/*
 * Draws the month picker through the shared renderPicker, adding its own CSS class.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type MonthPicker from "./MonthPicker";
import renderPicker from "./renderPicker";

export default {
  render: (output: RenderManager, picker: MonthPicker): void => renderPicker(output, picker, "vekUiCalMonthPicker"),
};
