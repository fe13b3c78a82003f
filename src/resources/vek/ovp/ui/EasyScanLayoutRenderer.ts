import type RenderManager from "vek/ui/core/RenderManager";
import type EasyScanLayout from "./EasyScanLayout";
import columns from "./easyScan/columns";

export default {
  render(output: RenderManager, layout: EasyScanLayout): void {
    const cards = layout.getVisibleLayoutItems();
    let position = 0;
    output.open("div", { root: layout, class: "vekBrelmEasyScanLayout" });
    output.open("div", { class: "vekBrelmEasyScanLayoutInner", tabindex: 0 });
    for (const column of columns.deal(cards, layout.getColumnCount())) {
      output.open("div", { class: "easyScanLayoutColumn", role: "list" });
      for (const card of column) {
        output.open("div", {
          class: "easyScanLayoutItemWrapper",
          role: "listitem",
          tabindex: position === 0 ? 0 : -1,
          "aria-setsize": cards.length,
          "aria-posinset": ++position,
        });
        output.renderControl(card).close("div");
      }
      output.close("div");
    }
    output.close("div").element("div", { class: "after", tabindex: 0 }).close("div");
  },
};
