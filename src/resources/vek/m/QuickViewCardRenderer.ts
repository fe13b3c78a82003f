/*
 * Draws the card's root around its NavContainer, with an extra class when the vertical scroll bar
 * is turned off.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type QuickViewCard from "./QuickViewCard";

export default {
  render(output: RenderManager, card: QuickViewCard): void {
    const classes = ["vekMQuickViewCard", !card.getShowVerticalScrollBar() && "vekMQuickViewCardNoScroll"];
    output.open("div", { root: card, class: classes }).renderControl(card.getNavContainer()).close("div");
  },
};
