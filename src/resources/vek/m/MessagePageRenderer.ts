import type RenderManager from "vek/ui/core/RenderManager";
import type MessagePage from "./MessagePage";

const MessagePageRenderer = {
  render(output: RenderManager, page: MessagePage): void {
    const hasFailed = page.getIcon() === "vek-icon://message-error";
    output.open("div", { root: page, class: ["vekMMessagePage", hasFailed && "vekMMessagePageError"] });
    output.renderControl(page._oPage).close("div");
  },
};

export default MessagePageRenderer;
