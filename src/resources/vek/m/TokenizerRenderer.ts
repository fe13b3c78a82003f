import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type Tokenizer from "./Tokenizer";

const TokenizerRenderer = {
  render(output: RenderManager, tokenizer: Tokenizer): void {
    const id = tokenizer.getId();
    const tokens = tokenizer._getTokensAsShown();
    output.open("div", {
      root: tokenizer,
      tabindex: !tokenizer._bInField && tokenizer.getEnabled() && 0,
      class: [
        "vekMTokenizer",
        !tokenizer.getEditable() && "vekMTokenizerReadonly",
        !tokenizer.getEnabled() && "vekMTokenizerDisabled",
        tokens.length === 0 && "vekMTokenizerEmpty",
      ],
      style: { width: tokenizer.getWidth() },
      role: "listbox",
      aria: {
        multiselectable: true,
        orientation: "horizontal",
        labelledby: { value: tokenizer._sAriaTokenizerLabelId, append: true },
      },
    });
    // Browsers copy only while something is selected; this is that something.
    tokenizer._bCopyToClipboardSupport = (Device.system.desktop || Device.system.combi) && tokens.length > 0;
    if (tokenizer._bCopyToClipboardSupport) {
      output.element("div", { id: `${id}-clip`, class: "vekMTokenizerClip", "aria-hidden": true }, "\u00a0");
    }
    output.open("div", { id: `${id}-scrollContainer`, class: "vekMTokenizerScrollContainer" });
    output.renderControls(tokens).close("div").close("div");
  },
};

export default TokenizerRenderer;
