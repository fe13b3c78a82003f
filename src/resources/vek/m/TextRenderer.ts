import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import type Text from "./Text";

export default {
  render(output: RenderManager, text: Text): void {
    const lines = text.getWrapping() ? text.getMaxLines() : 1;
    const attributes = {
      root: text,
      class: ["vekMText vekUiSelectable", lines === 1 && "vekMTextNoWrap", lines > 1 && "vekMTextMaxLines"],
      style: {
        width: text.getWidth(),
        "text-align": Renderer.getTextAlign(text.getTextAlign(), text.getTextDirection()),
        "-webkit-line-clamp": lines > 1 && lines,
      },
      dir: dirOf(text),
      title: text.getTooltip_AsString(),
    };
    output.element("span", attributes, text.getText());
  },
};
