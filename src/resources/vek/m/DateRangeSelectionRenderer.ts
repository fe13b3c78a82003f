/*
 * Reuses the date picker's renderer as it is, with nothing overridden.
 */
import Renderer from "vek/ui/core/Renderer";
import DatePickerRenderer from "./DatePickerRenderer";

export default Renderer.extend(DatePickerRenderer, {});
