/*
 * Draws the field through the date picker's renderer with an icon of its own, and puts the
 * translated type text before the announcement that InputBaseRenderer builds.
 */
import Renderer from "vek/ui/core/Renderer";
import DatePickerRenderer from "./DatePickerRenderer";
import type DateTimePicker from "./DateTimePicker";
import getText from "./helpers/getText";
import InputBaseRenderer from "./InputBaseRenderer";

const DateTimePickerRenderer = Renderer.extend(DatePickerRenderer, {
  _getIcon: (): string => "vek-icon://date-time",

  getDescribedByAnnouncement(picker: DateTimePicker): string {
    return `${getText("DATETIMEPICKER_TYPE")} ${InputBaseRenderer.getDescribedByAnnouncement(picker)}`;
  },
});

export default DateTimePickerRenderer;
