import type RenderManager from "vek/ui/core/RenderManager";
import type HorizontalLayout from "./HorizontalLayout";

export default {
  render(output: RenderManager, layout: HorizontalLayout): void {
    output.open("div", { root: layout, class: ["vekUiHLayout", !layout.getAllowWrapping() && "vekUiHLayoutNoWrap"] });
    for (const control of layout.getContent()) {
      output.open("div", { class: "vekUiHLayoutChildWrapper" }).renderControl(control).close("div");
    }
    output.close("div");
  },
};
