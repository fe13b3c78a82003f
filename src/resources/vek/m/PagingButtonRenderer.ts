import type RenderManager from "vek/ui/core/RenderManager";
import type PagingButton from "./PagingButton";

export default {
  render(output: RenderManager, control: PagingButton): void {
    output.open("div", { root: control, class: "vekMPagingButton" });
    output.renderControl(control._getPreviousButton()).renderControl(control._getNextButton()).close("div");
  },
};
