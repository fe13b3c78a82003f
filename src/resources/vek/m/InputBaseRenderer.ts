/*
 * Turns a text field into HTML: an outer div that holds an optional placeholder label, the input
 * element and hidden texts for screen readers. `render` fixes the order and reaches the other
 * methods through `this`, so a derived renderer changes the result by replacing hooks. Output is a
 * stream, so a hook's classes, styles and attributes land on whichever tag is still open when it
 * is called. Ids built from the field's id tie the input to its hidden texts.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import Device from "vek/ui/Device";
import dirOf from "./helpers/dirOf";
import type InputBase from "./InputBase";

/**
 * `getMaxLength` is optional because not every field has one; `_renderInput` treats a field
 * without it as having no limit.
 */
type Field = InputBase & { getMaxLength?(): number };
type Hook = (output: RenderManager, field: InputBase) => void;

/**
 * Shared empty hook, so that `render` can call each hook without first asking whether it exists.
 */
const nothing: Hook = () => {};

/** Writes every text field. Derived renderers fill the hooks and leave `render` alone. */
const InputBaseRenderer = {
  render(output: RenderManager, field: Field): void {
    const align = Renderer.getTextAlign(field.getTextAlign(), field.getTextDirection());
    output.openStart("div").writeControlData(field);
    // From here to `openEnd` the outer div is still open, so these hooks may add styles, classes
    // and attributes to it but must not write content.
    this.addOuterStyles(output, field);
    this.addControlWidth(output, field);
    output.addClass("vekMInputBase");
    this.addPaddingClass(output, field);
    this.addCursorClass(output, field);
    this.addOuterClasses(output, field);
    output.addClass(!field.getEnabled() && "vekMInputBaseDisabled");
    output.addClass(!field.getEditable() && "vekMInputBaseReadonly");
    // The state "None" has no classes of its own, so the hook is skipped and may build class names
    // from the state without checking it.
    if (field.getValueState() !== "None") this.addValueStateClasses(output, field);
    output.writeClasses(field);
    this.writeOuterAttributes(output, field);
    output.attributes({ title: field.getTooltip_AsString() || null }).openEnd();

    this.prependInnerContent(output, field);
    // The label takes the place of the native placeholder, which `_renderInput` leaves out under
    // the same flag, so the text does not appear twice.
    if (field.bShowLabelAsPlaceholder) this._renderPlaceholder(output, field, align);
    this._renderInput(output, field, align);
    this.writeInnerContent(output, field);
    // Nothing to do for `input`, which has no end tag. A renderer that opens another element in
    // `openInputTag` can close it here, after the inner content.
    this.closeInputTag(output, field);
    if (output.getConfiguration().getAccessibility()) {
      this.renderAriaLabelledBy(output, field);
      this.renderAriaDescribedBy(output, field);
    }
    output.close("div");
  },

  _renderPlaceholder(output: RenderManager, field: Field, align: string): void {
    output.openStart("label", { id: `${field.getId()}-placeholder`, style: { "text-align": align } });
    this.addPlaceholderClasses(output, field);
    this.addPlaceholderStyles(output, field);
    output.openEnd().writeEscaped(field._getPlaceholder()).close("label");
  },

  _renderInput(output: RenderManager, field: Field, align: string): void {
    const isDisabled = !field.getEnabled();
    // Disabled wins over read-only: a field that is neither enabled nor editable gets the disabled
    // attribute and class alone.
    const isReadOnly = !isDisabled && !field.getEditable();
    // A missing getter counts as 0, and 0 or less turns `maxlength` into false. A limit of 20 is
    // passed on as 20.
    const maxLength = field.getMaxLength?.() ?? 0;
    // Leaves the tag open. Everything up to `openEnd` below belongs to the input itself.
    this.openInputTag(output, field);
    this.writeInnerId(output, field);
    output.attributes({
      name: field.getName() || null,
      placeholder: (!field.bShowLabelAsPlaceholder && field._getPlaceholder()) || null,
      maxlength: maxLength > 0 && maxLength,
      disabled: isDisabled && "disabled",
      readonly: isReadOnly && "readonly",
      class: [isDisabled && "vekMInputBaseDisabledInner", isReadOnly && "vekMInputBaseReadonlyInner"],
      dir: dirOf(field),
    });
    this.writeInnerValue(output, field);
    if (output.getConfiguration().getAccessibility()) this.writeAccessibilityState(output, field);
    // Firefox takes the text of its own validation message from this attribute. A single blank
    // stands in when there is no tooltip.
    if (Device.browser.mozilla) output.writeAttributeEscaped("x-moz-errormessage", field.getTooltip_AsString() || " ");
    this.writeInnerAttributes(output, field);
    output.addClass("vekMInputBaseInner");
    if (field.getValueState() !== "None") this.addValueStateInnerClasses(output, field);
    this.addInnerClasses(output, field);
    output.addStyle("text-align", align);
    this.addInnerStyles(output, field);
    output.openEnd();
  },

  getAriaRole(_field: InputBase): string | undefined {
    return "textbox";
  },

  getAriaLabelledBy(field: InputBase): string | undefined {
    // The id is given out only if there is a text, the same test that `announce` makes, so the
    // reference does not point to an element that was not written. A field "f1" with the
    // placeholder "Name" yields "f1-labelledby".
    return this.getLabelledByAnnouncement(field) ? `${field.getId()}-labelledby` : undefined;
  },

  getLabelledByAnnouncement(field: InputBase): string {
    return field._getPlaceholder() || "";
  },

  renderAriaLabelledBy(output: RenderManager, field: InputBase): void {
    announce(output, "label", `${field.getId()}-labelledby`, this.getLabelledByAnnouncement(field));
  },

  getAriaDescribedBy(field: InputBase): string | undefined {
    return this.getDescribedByAnnouncement(field) ? `${field.getId()}-describedby` : undefined;
  },

  getDescribedByAnnouncement(field: InputBase): string {
    return field.getTooltip_AsString() || "";
  },

  renderAriaDescribedBy(output: RenderManager, field: InputBase): void {
    announce(output, "span", `${field.getId()}-describedby`, this.getDescribedByAnnouncement(field));
  },

  getAccessibilityState(field: InputBase): AriaState {
    // Each entry is spread in only when it has a value. An empty role, as InputRenderer returns,
    // therefore leaves `role` out of the state altogether.
    const role = this.getAriaRole(field);
    const labelledBy = this.getAriaLabelledBy(field)?.trim();
    const describedBy = this.getAriaDescribedBy(field)?.trim();
    return {
      ...(role && { role }),
      ...(field.getValueState() === "Error" && { invalid: true }),
      ...(labelledBy && { labelledby: { value: labelledBy, append: true } }),
      ...(describedBy && { describedby: { value: describedBy, append: true } }),
    };
  },

  writeAccessibilityState(output: RenderManager, field: InputBase): void {
    output.writeAccessibilityState(field, this.getAccessibilityState(field));
  },

  openInputTag(output: RenderManager, _field: InputBase): void {
    output.openStart("input");
  },

  writeInnerValue(output: RenderManager, field: InputBase): void {
    output.writeAttributeEscaped("value", field.getValue());
  },

  addCursorClass: nothing,

  addPaddingClass(output: RenderManager, _field: InputBase): void {
    output.addClass("vekMInputBaseWidthPadding");
  },

  addOuterStyles: nothing,

  addControlWidth(output: RenderManager, field: InputBase): void {
    output.addStyle("width", field.getWidth());
  },

  addOuterClasses: nothing,
  writeOuterAttributes: nothing,
  addInnerStyles: nothing,
  addInnerClasses: nothing,
  writeInnerAttributes: nothing,
  prependInnerContent: nothing,
  writeInnerContent: nothing,
  closeInputTag: nothing,
  addPlaceholderStyles: nothing,

  addPlaceholderClasses(output: RenderManager, _field: InputBase): void {
    output.addClass("vekMInputBasePlaceholder");
  },

  addValueStateInnerClasses(output: RenderManager, field: InputBase): void {
    // With the state "Error" this adds `vekMInputBaseStateInner` and `vekMInputBaseErrorInner`;
    // the outer div gets the same pair without "Inner".
    output.addClass("vekMInputBaseStateInner").addClass(`vekMInputBase${field.getValueState()}Inner`);
  },

  addValueStateClasses(output: RenderManager, field: InputBase): void {
    output.addClass("vekMInputBaseState").addClass(`vekMInputBase${field.getValueState()}`);
  },

  writeInnerId(output: RenderManager, field: InputBase): void {
    output.writeAttribute("id", `${field.getId()}-inner`);
  },
};

/**
 * Writes nothing for an empty text. `aria-hidden` keeps the element from being read on its own,
 * while `aria-labelledby` and `aria-describedby` can still draw their text from it.
 */
function announce(output: RenderManager, tag: string, id: string, text: string): void {
  if (text) output.element(tag, { id, "aria-hidden": true, class: "vekUiInvisibleText" }, text.trim());
}

export default InputBaseRenderer;
