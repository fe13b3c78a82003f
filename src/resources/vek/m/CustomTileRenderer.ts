/*
 * Writes a tile as a focusable box with two children: an empty element whose id ends in `-remove`,
 * and a wrapper around the tile's control.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type CustomTile from "./CustomTile";
import TileRenderer from "./TileRenderer";

const CustomTileRenderer = Renderer.extend(TileRenderer, {
  render(output: RenderManager, tile: CustomTile): void {
    output.open("div", {
      root: tile,
      tabindex: 0,
      class: "vekMCustomTile",
      style: { visibility: tile._invisible && "hidden" },
      aria: TileRenderer.getAriaState(tile),
    });
    output.element("div", { id: `${tile.getId()}-remove`, class: "vekMTCRemove" });
    // The first `close` ends the wrapper, the second one the root.
    output.open("div", { class: "vekMCustomTileContent" }).renderControl(tile.getContent()).close("div").close("div");
  },
});

export default CustomTileRenderer;
