/*
 * Writes the set as a labelled group around its wheels, in the order in which they were built. The
 * label's id must keep its suffix, because setLabelText changes the drawn text through it.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type TimePickerSliders from "./TimePickerSliders";

const TimePickerSlidersRenderer = {
  render(output: RenderManager, set: TimePickerSliders): void {
    const labelId = `${set.getId()}-label`;
    output.open("div", { root: set, class: "vekMTimePickerContainer", aria: { role: "group", labelledby: labelId } });
    output.element("div", { id: labelId, class: "vekMTimePickerContainerLabel" }, set.getLabelText());
    // Hours stand left of the minutes in every script.
    output.open("div", { class: "vekMTimePickerColumns", dir: "ltr" });
    output.renderControls(set._getWheels()).close("div").close("div");
  },
};

export default TimePickerSlidersRenderer;
