/*
 * Writes one wheel as a spinbutton with its label, a live region, two arrows and the column of
 * repeated items between them. The ids with the suffixes -content and -valDescription are looked
 * up by TimePickerSlider, which marks the selected entry in the one and writes the settled text
 * into the other.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type TimePickerSlider from "./TimePickerSlider";

const TimePickerSliderRenderer = {
  render(output: RenderManager, wheel: TimePickerSlider): void {
    const id = wheel.getId();
    output.open("div", {
      root: wheel,
      tabindex: 0,
      class: [
        "vekMTPColumn",
        wheel.getIsExpanded() && "vekMTPSliderExpanded",
        !wheel.getIsCyclic() && "vekMTimePickerSliderShort",
      ],
      aria: {
        role: "spinbutton",
        valuenow: wheel._getValueNumber(),
        valuetext: wheel._getSelectedItem()?.getText(),
        labelledby: { value: `${id}-label`, append: true },
        describedby: { value: `${id}-valDescription`, append: true },
      },
    });
    output.element("div", { id: `${id}-label`, class: "vekMTimePickerLabel" }, wheel.getLabel());
    const live = { "aria-hidden": false, "aria-live": "assertive" };
    // Starts empty, so drawing announces nothing; _scrollerSnapped fills it when the wheel comes
    // to rest.
    output.element("div", { id: `${id}-valDescription`, class: "vekUiInvisibleText", ...live }, "");
    this.renderArrow(output, wheel.getAggregation<Control>("_arrowUp"));
    this.renderColumn(output, wheel);
    this.renderArrow(output, wheel.getAggregation<Control>("_arrowDown"));
    output.close("div");
  },

  renderArrow(output: RenderManager, arrow: Control): void {
    output.open("div", { class: "vekMTimePickerItemArrows" }).renderControl(arrow).close("div");
  },

  /** Screen readers get the value from the root, not the repeated entries. */
  renderColumn(output: RenderManager, wheel: TimePickerSlider): void {
    const count = wheel._getVisibleItems().length;
    // Classes exist for 3 to 12 visible items. Four quarter hours give SliderValues4, while 2
    // halves of the day or 24 hours give none.
    const classes = ["vekMTimePickerSlider", count >= 3 && count <= 12 && `SliderValues${count}`];
    output.open("div", { class: classes, unselectable: "on", "aria-hidden": true });
    output.element("div", { class: "vekMTPPickerSelectionFrame" }, "");
    output.open("ul", { id: `${wheel.getId()}-content`, class: "vekMTimePickerItems", unselectable: "on" });
    // The whole list is written once per repetition, in the same order, so that a remainder leads
    // from an entry back to its item.
    for (let left = wheel._getContentRepeat(); left > 0; left--) {
      for (const item of wheel.getItems()) {
        // Hidden items are written too and merely get a class.
        const itemClasses = ["vekMTimePickerItem", !item.getVisible() && "TPSliderItemHidden"];
        output.element("li", { class: itemClasses, role: "listitem", unselectable: "on" }, item.getText());
      }
    }
    output.close("ul").close("div");
  },
};

export default TimePickerSliderRenderer;
