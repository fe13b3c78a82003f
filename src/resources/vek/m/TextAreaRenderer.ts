import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import InputBaseRenderer from "./InputBaseRenderer";
import type TextArea from "./TextArea";

const TextAreaRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(output: RenderManager): void {
    output.addClass("vekMTextArea");
  },

  addOuterStyles(output: RenderManager, area: TextArea): void {
    output.addStyle("height", area.getHeight());
  },

  getAriaRole: () => "",

  openInputTag(output: RenderManager): void {
    output.openStart("textarea");
  },

  writeInnerValue(): void {},

  writeInnerAttributes(output: RenderManager, area: TextArea): void {
    output.attributes({ rows: area.getRows(), cols: area.getCols() });
  },

  addInnerClasses(output: RenderManager): void {
    output.addClass("vekMTextAreaInner");
  },

  writeInnerContent(output: RenderManager, area: TextArea): void {
    // The parser drops one line break after the start tag, which must not be the text's own.
    output.write("\n").writeEscaped(area.getValue());
  },

  closeInputTag(output: RenderManager): void {
    output.close("textarea");
  },
});

export default TextAreaRenderer;
