import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type Tile from "./Tile";

const TileRenderer = {
  render(output: RenderManager, tile: Tile): void {
    output.open("div", {
      root: tile,
      tabindex: 0,
      class: "vekMTile vekMPointer vekContrastPlus",
      style: { visibility: tile._invisible && "hidden" },
      title: tile.getTooltip_AsString(),
      aria: this.getAriaState(tile),
    });
    output.element("div", {
      id: `${tile.getId()}-remove`,
      class: tile.getRemovable() ? "vekMTCRemove" : "vekMTCNoRemove",
    });
    this._renderContent(output.open("div", { class: "vekMTileContent" }), tile);
    output.close("div").close("div");
  },

  getAriaState(tile: Tile): AriaState | undefined {
    return tile._getContainer() && { role: "option", posinset: tile._getTileIndex(), setsize: tile._getTilesCount() };
  },

  _renderContent(_output: RenderManager, _tile: Tile): void {},
};

export default TileRenderer;
