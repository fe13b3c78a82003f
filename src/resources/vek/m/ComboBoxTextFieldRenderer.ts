/*
 * Writes an input field as a combobox with an optional arrow button. The inherited renderer
 * supplies the frame, and the methods here fill in its classes, styles, attributes and content.
 * Control passes from `writeInnerContent` to `renderButton` and on to `addButtonClasses`, so a
 * derived renderer can replace each step by itself.
 */
import type Control from "vek/ui/core/Control";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type ComboBoxTextField from "./ComboBoxTextField";
import InputBaseRenderer from "./InputBaseRenderer";

const NAME = "vekMComboBoxTextField";

const ComboBoxTextFieldRenderer = Renderer.extend(InputBaseRenderer, {
  CSS_CLASS_COMBOBOXTEXTFIELD: NAME,

  addOuterClasses(output: RenderManager, field: ComboBoxTextField): void {
    output.addClass(NAME);
    output.addClass(!field.getEnabled() && `${NAME}Disabled`).addClass(!field.getEditable() && `${NAME}Readonly`);
  },

  addOuterStyles(output: RenderManager, field: ComboBoxTextField): void {
    output.addStyle("max-width", field.getMaxWidth());
  },

  writeOuterAttributes(output: RenderManager, field: ComboBoxTextField): void {
    // The outer element is labelled by the input inside it, whose id is the field's id with
    // `-inner`.
    const input = `${field.getId()}-inner`;
    output.writeAccessibilityState({ role: "combobox", expanded: false, haspopup: "listbox", labelledby: input });
  },

  // Replaces the inherited step with an empty one, so that no padding class is added here.
  addPaddingClass(): void {},

  addValueStateClasses(output: RenderManager, field: ComboBoxTextField): void {
    // The state is part of the class name: "Error" gives "vekMComboBoxTextFieldError".
    output.addClass(`${NAME}State`).addClass(NAME + field.getValueState());
  },

  writeInnerAttributes(output: RenderManager, _field: ComboBoxTextField): void {
    output.attributes({ autocomplete: "off", autocorrect: "off", autocapitalize: "off", type: "text" });
  },

  // The outer element already has the role "combobox", so none is given here.
  getAriaRole: (): string | undefined => undefined,

  getAccessibilityState(field: ComboBoxTextField): AriaState {
    // Comes after the inherited entries, so that it wins over an `autocomplete` among them.
    return { ...InputBaseRenderer.getAccessibilityState.call(this, field), autocomplete: "both" };
  },

  addInnerClasses(output: RenderManager, field: ComboBoxTextField): void {
    output
      .addClass(`${NAME}Inner`)
      .addClass(!field.getEditable() && `${NAME}InnerReadonly`)
      .addClass(field.getShowButton() && `${NAME}InnerWidthExtraPadding`);
  },

  writeInnerContent(output: RenderManager, field: ComboBoxTextField): void {
    if (field.getShowButton()) this.renderButton(output, field);
  },

  renderButton(output: RenderManager, field: ComboBoxTextField): void {
    const label = field.getAggregation<Control>("_buttonLabelText");
    const aria = { role: "button", labelledby: label.getId() };
    output.openStart("span", { tabindex: -1, id: `${field.getId()}-arrow`, aria });
    // Has to run before `openEnd`, since the classes belong to the opening tag.
    this.addButtonClasses(output, field);
    output.openEnd();
    if (output.getConfiguration().getAccessibility()) output.renderControl(label);
    output.close("span");
  },

  addButtonClasses(output: RenderManager, _field: ComboBoxTextField): void {
    output.addClass(`${NAME}Arrow`);
  },
});

export default ComboBoxTextFieldRenderer;
