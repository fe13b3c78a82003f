import type RenderManager from "vek/ui/core/RenderManager";
import type GeoMap from "./GeoMap";
import type Spots from "./Spots";

/** Writes what there is; the control then works out where it lies. */
export default {
  render(output: RenderManager, map: GeoMap): void {
    output.open("div", { root: map, class: "vekOvpMap" }).open("svg", { class: "vekOvpMapSvg" });
    output.element("path", { id: `${map.getId()}-land`, class: "vekOvpMapLand" });
    for (const spot of map._getSpots()) {
      const name = spot.getTooltip_AsString() || spot.getLabelText() || spot.getPosition();
      const isPressable = (spot.getParent() as Spots).hasListeners("press");
      const role = isPressable ? "button" : "img";
      output.open("g", {
        id: spot.getId(),
        class: "vekOvpMapMark",
        role,
        tabindex: isPressable && 0,
        "aria-label": name,
      });
      output.element("title", {}, name);
      output.element("circle", { class: "vekOvpMapTarget", r: 14 }).element("circle", { class: "vekOvpMapSpot", r: 4 });
      if (spot.getLabelText()) output.element("text", { class: "vekOvpMapLabel" }, spot.getLabelText());
      output.close("g");
    }
    output.close("svg").close("div");
  },
};
