/*
 * Adds the base combo box's own CSS classes to those of the text field renderer, which supplies
 * all the other markup.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type ComboBoxBase from "./ComboBoxBase";
import ComboBoxTextFieldRenderer from "./ComboBoxTextFieldRenderer";

const NAME = "vekMComboBoxBase";

const ComboBoxBaseRenderer = Renderer.extend(ComboBoxTextFieldRenderer, {
  CSS_CLASS_COMBOBOXBASE: NAME,

  addOuterClasses(output: RenderManager, box: ComboBoxBase): void {
    ComboBoxTextFieldRenderer.addOuterClasses.call(this, output, box);
    // The `Disabled` name is added only while the box is not enabled.
    output.addClass(NAME).addClass(!box.getEnabled() && `${NAME}Disabled`);
  },
});

export default ComboBoxBaseRenderer;
