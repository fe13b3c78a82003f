/*
 * Writes an object stream as a modal dialog: a heading that holds the title control, a close
 * button, then a container with the list of cards and an arrow strip at each side. The container,
 * the list and the strips get ids derived from the stream's own.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "../getText";
import type ObjectStream from "./ObjectStream";

export default {
  render(output: RenderManager, stream: ObjectStream): void {
    const id = stream.getId();
    const title = stream.getTitle() as (Control & { getText?(): string }) | null;
    // A title without `getText` leaves the label undefined, for the dialog and its heading alike.
    const label = title?.getText?.();
    output.open("div", { root: stream, aria: { role: "dialog", modal: true, label }, class: "vekOvpObjectStream" });
    output
      .open("div", { aria: { role: "heading", level: 2, label } })
      .renderControl(title)
      .close("div");
    output.open("div", {
      tabindex: 0,
      class: "vekOvpObjectStreamClose",
      role: "button",
      "aria-label": getText("closeStream"),
    });
    output.renderControl(stream.getAggregation<Control>("_closeIcon")).close("div");

    output.open("div", { id: `${id}-cont`, class: "vekOvpObjectStreamCont", tabindex: -1 });
    output.open("div", { id: `${id}-scroll`, role: "list", class: "vekOvpObjectStreamScroll" });
    const cards = stream._getCards();
    for (const [index, card] of cards.entries()) {
      const aria = { role: "listitem", setsize: cards.length, posinset: index + 1 };
      // Only the first card is a tab stop; the others take focus from script alone. Positions
      // count from 1, so the first of five cards is 1 of 5.
      output.open("div", { class: "vekOvpObjectStreamItem", tabindex: index ? -1 : 0, aria });
      output.renderControl(card).close("div");
    }
    output.close("div");
    // The strips stand beside the list, not in it, so they are no list items.
    for (const side of ["Left", "Right"]) {
      output.open("div", { id: `${id}-${side.toLowerCase()}edge`, class: `vekOvpOSEdge${side}` });
      output.writeIcon(`vek-icon://slim-arrow-${side.toLowerCase()}`, [], { title: null, "aria-hidden": true });
      output.close("div");
    }
    output.close("div");
    this.renderFooterContent(output, stream);
    output.close("div");
  },

  renderFooterContent(_output: RenderManager, _stream: ObjectStream): void {},
};
