import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type TileContainer from "./TileContainer";

const TileContainerRenderer = {
  render(output: RenderManager, container: TileContainer): void {
    output.open("div", {
      root: container,
      class: ["vekMTC", container.getEditable() && "vekMTCEditable"],
      role: "listbox",
      "aria-label": container.getTooltip_AsString() || getText("TILECONTAINER_LABEL"),
    });
    output.renderControls(container.getTiles()).close("div");
  },
};

export default TileContainerRenderer;
