/*
 * Adds one more CSS class to the outer element, after those of the base combo box and its text
 * field.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type ComboBox from "./ComboBox";
import ComboBoxBaseRenderer from "./ComboBoxBaseRenderer";

const ComboBoxRenderer = Renderer.extend(ComboBoxBaseRenderer, {
  CSS_CLASS_COMBOBOX: "vekMComboBox",

  addOuterClasses(output: RenderManager, box: ComboBox): void {
    ComboBoxBaseRenderer.addOuterClasses.call(this, output, box);
    // Read through `this`, so a renderer that extends this one can replace the name.
    output.addClass(this.CSS_CLASS_COMBOBOX);
  },
});

export default ComboBoxRenderer;
