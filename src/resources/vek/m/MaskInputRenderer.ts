/*
 * Adapts the input renderer to a masked field, with a class of its own and the browser's
 * completion, correction and spell check turned off.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import InputBaseRenderer from "./InputBaseRenderer";
import type MaskInput from "./MaskInput";

const MaskInputRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(output: RenderManager, _field: MaskInput): void {
    output.addClass("vekMMaskInput");
  },

  writeInnerValue(output: RenderManager, field: MaskInput): void {
    // The plain value without a mask; `_showValue` puts the mask in after rendering if the field
    // has the focus.
    output.writeAttributeEscaped("value", field._getShownText());
  },

  writeInnerAttributes(output: RenderManager, _field: MaskInput): void {
    output.attributes({ autocomplete: "off", autocorrect: "off", spellcheck: "false" });
  },
});

export default MaskInputRenderer;
