import type Control from "vek/ui/core/Control";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import InputRenderer from "./InputRenderer";
import type MultiInput from "./MultiInput";

const NAME = "vekMMultiInput";

const MultiInputRenderer = Renderer.extend(InputRenderer, {
  addOuterClasses(output: RenderManager, field: MultiInput): void {
    InputRenderer.addOuterClasses.call(this, output, field);
    output.addClass(NAME).addClass(field.getEnableMultiLineMode() && `${NAME}MultiLine`);
    output.addClass(field._oLines.isWrapping && `${NAME}Wrapping`);
  },

  addControlWidth(output: RenderManager, field: MultiInput): void {
    const width = field.getWidth();
    output.addStyle("width", !width || width === "auto" ? "100%" : width);
  },

  /** The hint names the field even while tokens hide it. */
  getLabelledByAnnouncement: (field: MultiInput): string => field.getPlaceholder(),

  getAriaDescribedBy(field: MultiInput): string {
    const tokens = `${field._tokenizer.getId()}-scrollContainer`;
    const description = InputRenderer.getAriaDescribedBy.call(this, field);
    return `${tokens} ${description} ${field._sAriaMultiInputContainTokenId}`;
  },

  openInputTag(output: RenderManager, field: MultiInput): void {
    const { isCollapsed, isExpanded, indicatorText } = field._oLines;
    output.open("div", {
      id: `${field.getId()}-border`,
      "aria-disabled": !field.getEnabled() || null,
      class: [
        `${NAME}Border`,
        field.getTokens().length > 0 && `${NAME}NarrowBorder`,
        isCollapsed && `${NAME}Collapsed`,
        isExpanded && `${NAME}MultiModeBorder`,
      ],
    });
    output.renderControl(field.getAggregation<Control | null>("tokenizer"));
    if (isCollapsed) output.element("span", { class: `${NAME}Indicator` }, indicatorText);
    output.open("div", { class: [`${NAME}InputContainer`, isExpanded && `${NAME}MultiModeInputContainer`] });
    InputRenderer.openInputTag.call(this, output, field);
  },

  addInnerStyles(output: RenderManager, field: MultiInput): void {
    InputRenderer.addInnerStyles.call(this, output, field);
    if (field._oLines.indicatorText) output.addStyle("opacity", "0");
  },

  closeInputTag(output: RenderManager, _field: MultiInput): void {
    output
      .close("div")
      .close("div")
      .element("div", { class: `${NAME}ShadowDiv` });
  },
});

export default MultiInputRenderer;
