import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./getText";
import type Splitter from "./Splitter";

export default {
  render(output: RenderManager, splitter: Splitter): void {
    const id = splitter.getId();
    const isVertical = splitter._isVertical();
    output.open("div", {
      root: splitter,
      class: ["vekUiLoSplitter", isVertical ? "vekUiLoSplitterV" : "vekUiLoSplitterH"],
      style: { width: splitter.getWidth(), height: splitter.getHeight() },
    });
    for (const [index, area] of splitter.getContentAreas().entries()) {
      if (index > 0) {
        output.element("div", {
          id: `${id}-splitbar-${index - 1}`,
          class: "vekUiLoSplitterBar",
          aria: {
            role: "separator",
            orientation: isVertical ? "horizontal" : "vertical",
            label: getText("SPLITTER_MOVE"),
          },
        });
      }
      const style = splitter._getAreaStyle(area);
      output.open("div", { id: `${id}-content-${index}`, class: "vekUiLoSplitterContent", style });
      output.renderControl(area).close("div");
    }
    output.close("div");
  },
};
