/*
 * Draws the text as a single div whose content is the markup that getHtmlText sanitizes anew on
 * each call.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type FormattedText from "./FormattedText";

export default {
  render(output: RenderManager, text: FormattedText): void {
    const style = { width: text.getWidth(), height: text.getHeight() };
    output.open("div", { root: text, class: "vekMFT", style, title: text.getTooltip_AsString() });
    output.write(text.getHtmlText()).close("div");
  },
};
