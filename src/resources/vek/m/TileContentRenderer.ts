import type RenderManager from "vek/ui/core/RenderManager";
import type TileContent from "./TileContent";

const TileContentRenderer = {
  render(output: RenderManager, tileContent: TileContent): void {
    const id = tileContent.getId();
    const content = tileContent._getShownContent();
    const title = tileContent.getTooltip_AsString()?.trim() ? tileContent.getTooltip_AsString() : null;
    const classes = ["vekMTileCnt", tileContent._getContentType(), `ft-${tileContent.getFrameType()}`];
    output.open("div", { root: tileContent, class: classes, title });
    if (content)
      output
        .open("div", { id: `${id}-content`, class: "vekMTileCntContent" })
        .renderControl(content)
        .close("div");
    if (tileContent._bRenderFooter) {
      output.element(
        "div",
        { id: `${id}-footer-text`, class: "vekMTileCntFtrTxt", title },
        tileContent._getFooterText(),
      );
    }
    output.close("div");
  },
};

export default TileContentRenderer;
