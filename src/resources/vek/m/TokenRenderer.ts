import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import type Token from "./Token";

const TokenRenderer = {
  render(output: RenderManager, token: Token): void {
    const isDeletable = token._isDeletable();
    const isSelected = token.getSelected();
    const description = isDeletable ? token._sAriaTokenDeletableId : token._sAriaTokenLabelId;
    output.open("div", {
      root: token,
      tabindex: -1,
      class: ["vekMToken", isSelected && "vekMTokenSelected", !isDeletable && "vekMTokenReadOnly"],
      title: token.getTooltip_AsString(),
      // An option needs a list box around it.
      ...(token._getTokenizer()
        ? { role: "option", "aria-selected": isSelected }
        : { role: "button", "aria-pressed": isSelected }),
      aria: { selected: null, readonly: null, describedby: { value: description, append: true } },
    });
    output.element("span", { class: "vekMTokenText", dir: dirOf(token) }, token.getText());
    if (isDeletable) output.renderControl(token._deleteIcon);
    output.close("div");
  },
};

export default TokenRenderer;
