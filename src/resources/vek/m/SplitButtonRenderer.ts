import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type SplitButton from "./SplitButton";

const CSS_CLASS = "vekMSB";

export default {
  CSS_CLASS,

  render(output: RenderManager, split: SplitButton): void {
    const type = split.getType();
    output.openStart("div", {
      root: split,
      class: [CSS_CLASS, split.getIcon() && "vekMSBHasIcon", type !== "Default" && `vekMSB${type}`],
      style: { width: split.getWidth() },
      tabindex: split.getEnabled() ? 0 : -1,
      title: split.getTitleAttributeValue(),
    });
    this.writeAriaAttributes(output, split);
    output.openEnd().open("div", { class: "vekMSBInner" });
    output.renderControl(split._getTextButton()).renderControl(split._getArrowButton());
    output.close("div").close("div");
  },

  writeAriaAttributes(output: RenderManager, split: SplitButton): void {
    const aria: AriaState = {};
    this.writeAriaRole(split, aria);
    this.writeAriaLabelledBy(split, aria);
    output.writeAccessibilityState(split, aria);
  },

  writeAriaRole(_split: SplitButton, aria: AriaState): void {
    aria.role = "group";
  },

  writeAriaLabelledBy(split: SplitButton, aria: AriaState): void {
    const title = split.getTitleAttributeValue();
    const ids = [
      title && split.getTooltipInfoLabel(title).getId(),
      split.getText() && `${split._getTextButton().getId()}-content`,
      split.getButtonTypeAriaLabel()?.getId(),
      split.getSplitButtonAriaLabel().getId(),
      split.getKeyboardDescriptionAriaLabel().getId(),
    ];
    aria.labelledby = { value: ids.filter(Boolean).join(" "), append: true };
  },
};
