/*
 * Draws a marker as a span around its inner control, with a class that tells icon from word, and
 * draws nothing for a marker without a type.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ObjectMarker from "./ObjectMarker";

const ObjectMarkerRenderer = {
  render(output: RenderManager, marker: ObjectMarker): void {
    if (!marker.getType()) return;
    output.open("span", {
      root: marker,
      class: [
        "vekMObjectMarker",
        marker._isIconVisible() && "vekMObjectMarkerIcon",
        marker._isTextVisible() && "vekMObjectMarkerText",
      ],
    });
    output.renderControl(marker._getInnerControl()).close("span");
  },
};

export default ObjectMarkerRenderer;
