/*
 * Draws the tile as a focusable group: the header with its texts and image, then the contents,
 * then whatever the state calls for. The contents are written in each state; "Loading" adds the
 * busy overlay after them, "Failed" the warning icon and the message. It relies on
 * onBeforeRendering having filled the parts.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type GenericTile from "./GenericTile";
import getText from "./helpers/getText";

const GenericTileRenderer = {
  render(output: RenderManager, tile: GenericTile): void {
    const id = tile.getId();
    const state = tile.getState();
    // A disabled tile has an empty label, which becomes null here, and no tabindex, so the Tab key
    // passes it by.
    output.open("div", {
      root: tile,
      class: [`vekMGT vekMGTState${state}`, tile.getFrameType(), tile.getMode() === "HeaderMode" && "vekMGTHeaderMode"],
      // A button's name would have to repeat its texts word for word, and could hold nothing that is pressed.
      aria: {
        role: "group",
        roledescription: getText("INFOTILE_LABEL"),
        label: tile._getAriaAndTooltipText() || null,
        disabled: state === "Disabled" || null,
      },
      title: tile._getOwnTooltip(),
      tabindex: state !== "Disabled" && 0,
    });
    output
      .open("div", { class: "vekMGTHdrContent" })
      .open("div", { class: "vekMGTHdrTxt" })
      .renderControl(tile._oTitle);
    if (tile.getSubheader()) {
      // GenericTile finds this element by its id suffix to measure whether the subheader is cut.
      output.element("div", { id: `${id}-subHdr-text`, class: "vekMGTSubHdr" }, tile.getSubheader());
    }
    output.close("div").renderControl(tile._oImage).close("div");

    output.open("div", { id: `${id}-content`, class: "vekMGTContent" });
    output.renderControls(tile.getTileContent()).close("div");
    if (state === "Loading") output.renderControl(tile._oBusy);
    if (state === "Failed") {
      output
        .open("div", { class: "vekMGTFailure" })
        .renderControls([tile._oWarningIcon, tile._oFailedText])
        .close("div");
    }
    output.close("div");
  },
};

export default GenericTileRenderer;
