import type RenderManager from "vek/ui/core/RenderManager";
import type VerticalLayout from "./VerticalLayout";

export default {
  render(output: RenderManager, layout: VerticalLayout): void {
    output.open("DIV", { root: layout, class: "vekUiVlt vekuiVlt", style: { width: layout.getWidth() } });
    for (const control of layout.getContent()) {
      output.open("DIV", { class: "vekUiVltCell vekuiVltCell" }).renderControl(control).close("DIV");
    }
    output.close("DIV");
  },
};
