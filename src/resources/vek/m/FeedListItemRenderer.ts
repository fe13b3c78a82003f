import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type FeedListItem from "./FeedListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const FeedListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMFeedListItem");
  },

  renderLIContent(output: RenderManager, item: FeedListItem): void {
    const id = item.getId();
    const { markup, dots } = item._getShownText();
    output.renderControl(item._getImageControl());
    output
      .open("div", { class: "vekMFeedListItemBody" })
      .open("div", { id: `${id}-text`, class: "vekMFeedListItemText" });
    if (item.getSender()) {
      output
        .open("span", { class: "vekMFeedListItemSender" })
        .renderControl(item._getLinkSender(true))
        .write("</span> ");
    }
    output
      .open("span", { id: `${id}-realtext`, class: "vekMFT" })
      .write(markup)
      .close("span");
    if (item._sShortText !== null) {
      output.element("span", { id: `${id}-threeDots` }, dots).renderControl(item._getLinkExpandCollapse());
    }
    output.close("div");
    const details = [item.getInfo(), item.getTimestamp()].filter(Boolean).join(" · ");
    if (details) output.element("div", { id: `${id}-footer`, class: "vekMFeedListItemFooter" }, details);
    output.close("div");
  },
});

export default FeedListItemRenderer;
