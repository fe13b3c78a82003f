/*
 * Writes a legend as one block in CSS columns, the standard items first and the added ones after
 * them. Added items without a type draw on one generator, which gives out the types that no item
 * has set.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarLegend from "./CalendarLegend";
import type CalendarLegendItem from "./CalendarLegendItem";

const CalendarLegendRenderer = {
  render(output: RenderManager, legend: CalendarLegend): void {
    const width = legend.getColumnWidth();
    output.open("div", {
      root: legend,
      class: "vekUiUnifiedLegend",
      style: { "column-width": width, "-moz-column-width": width, "-webkit-column-width": width },
    });
    for (const item of legend.getAggregation<CalendarLegendItem[]>("standardItems")) {
      // Cuts the legend's id and the hyphen off: the item legend1-Today gets the class
      // vekUiUnifiedLegendToday.
      this.renderLegendItem(output, `vekUiUnifiedLegend${item.getId().slice(legend.getId().length + 1)}`, item);
    }
    const items = legend.getItems();
    const free = freeTypes(items);
    for (const item of items) {
      // For the types None, Type01, None the generator passes over Type01, so the first item gets
      // Type02 and the last Type03.
      const type = item.getType() === "None" ? free.next().value : item.getType();
      this.renderLegendItem(output, `vekUiCalLegDayType${type.slice("Type".length)}`, item);
    }
    output.close("div");
  },

  renderLegendItem(output: RenderManager, entryClass: string, item: CalendarLegendItem): void {
    output
      .open("div", { root: item, class: ["vekUiUnifiedLegendItem", entryClass], title: item.getTooltip_AsString() })
      .open("div", { class: "vekUiUnifiedLegendSquare" })
      .element("div", { class: "vekUiUnifiedLegendSquareColor" })
      .close("div")
      .element("div", { class: "vekUiUnifiedLegendDescription" }, item.getText())
      .close("div");
  },
};

/**
 * Has no end, so next() gives a type for however many items ask. Numbers below 10 are padded, as
 * in Type01.
 */
function* freeTypes(items: CalendarLegendItem[]): Generator<string, never> {
  for (let number = 1; ; number++) {
    const type = `Type${String(number).padStart(2, "0")}`;
    if (!items.some((item) => item.getType() === type)) yield type;
  }
}

export default CalendarLegendRenderer;
