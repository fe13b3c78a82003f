/*
 * Writes the formatted amount into a bdi element, which isolates its text direction from that of
 * the surrounding text.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Currency from "./Currency";

const CurrencyRenderer = {
  render(output: RenderManager, amount: Currency): void {
    const attributes = { root: amount, class: "vekUiUfdCurrency", title: amount.getTooltip_AsString() };
    output.element("bdi", attributes, amount.getFormattedValue());
  },
};

export default CurrencyRenderer;
