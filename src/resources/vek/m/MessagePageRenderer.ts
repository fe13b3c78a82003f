import type RenderManager from "vek/ui/core/RenderManager";
import type MessagePage from "./MessagePage";

const MessagePageRenderer = {
  render(output: RenderManager, page: MessagePage): void {
    output.open("div", { root: page, class: "vekMMessagePage" }).renderControl(page._oPage).close("div");
  },
};

export default MessagePageRenderer;
