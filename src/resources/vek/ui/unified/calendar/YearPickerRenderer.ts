import type RenderManager from "vek/ui/core/RenderManager";
import renderPicker from "./renderPicker";
import type YearPicker from "./YearPicker";

export default {
  render: (output: RenderManager, picker: YearPicker): void => renderPicker(output, picker, "vekUiCalYearPicker"),
};
