import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import ComboBoxBaseRenderer from "./ComboBoxBaseRenderer";
import type MultiComboBox from "./MultiComboBox";

const NAME = "vekMMultiComboBox";

const MultiComboBoxRenderer = Renderer.extend(ComboBoxBaseRenderer, {
  CSS_CLASS_MULTICOMBOBOX: NAME,
  DOT_CSS_CLASS_MULTICOMBOBOX: `.${NAME}`,

  addOuterClasses(output: RenderManager, box: MultiComboBox): void {
    ComboBoxBaseRenderer.addOuterClasses.call(this, output, box);
    output.addClass(NAME).addClass(box._hasTokens() && `${NAME}HasToken`);
  },

  addInnerClasses(output: RenderManager, box: MultiComboBox): void {
    ComboBoxBaseRenderer.addInnerClasses.call(this, output, box);
    output.addClass(`${NAME}InputInner`);
  },

  addButtonClasses(output: RenderManager, box: MultiComboBox): void {
    ComboBoxBaseRenderer.addButtonClasses.call(this, output, box);
    output.addClass(`${NAME}Arrow`);
  },

  /** What is chosen stands beside the input, which is empty. */
  getAriaDescribedBy(box: MultiComboBox): string {
    const description = ComboBoxBaseRenderer.getAriaDescribedBy.call(this, box) ?? "";
    return `${box._oTokenizer.getId()}-scrollContainer ${description}`;
  },

  openInputTag(output: RenderManager, box: MultiComboBox): void {
    output.open("div", { id: `${box.getId()}-border`, class: `${NAME}Border` }).renderControl(box._oTokenizer);
    output.open("div", { class: `${NAME}InputContainer` });
    ComboBoxBaseRenderer.openInputTag.call(this, output, box);
  },

  closeInputTag(output: RenderManager, _box: MultiComboBox): void {
    output
      .close("div")
      .close("div")
      .element("div", { class: `${NAME}ShadowDiv` });
  },
});

export default MultiComboBoxRenderer;
