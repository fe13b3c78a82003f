import type Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";

const BODY_CLASSES = ["vekOVPDisableUserSelect", "vekOVPDisableImageDrag"];

/** What the two layouts have in common when their cards are dragged. */
const cardGestures = {
  CARD: ".easyScanLayoutItemWrapper",

  defaults: () => ({
    containerSelector: ".vekBrelmEasyScanLayoutInner",
    wrapper: ".vekBrelmEasyScanLayout",
    draggableSelector: cardGestures.CARD,
    placeHolderClass: "easyScanLayoutItemWrapper-placeHolder",
    cloneClass: "easyScanLayoutItemWrapperClone",
    moveTolerance: 10,
    isTouch: !Device.system.desktop,
    debug: false,
  }),

  /** The layout's `dragAndDropRootSelector`, which names the layout itself once it has been found empty. */
  rootSelectorOf(layout: Control): string {
    const selector = layout.getProperty("dragAndDropRootSelector") || `#${CSS.escape(layout.getId())}`;
    layout.setProperty("dragAndDropRootSelector", selector, true);
    return selector;
  },

  /** @returns The function that ends the mode. */
  enterDragMode(layoutRoot: Element | null): () => void {
    layoutRoot?.classList.add("dragAndDropMode");
    if (Device.system.desktop) document.body.classList.add(...BODY_CLASSES);
    return () => {
      layoutRoot?.classList.remove("dragAndDropMode");
      document.body.classList.remove(...BODY_CLASSES);
    };
  },

  /** Names a card's wrapper after its headings, for screen readers. */
  label(wrapper: HTMLElement): void {
    const headings = [...wrapper.querySelectorAll("[role=heading][id][aria-label]")];
    const figures = wrapper.querySelectorAll(".valueStateText");
    if (figures.length === 1) {
      const texts = [".vekMObjectNumberText", ".vekUiInvisibleText"].map(
        (part) => figures[0].querySelector(part)?.textContent,
      );
      figures[0].setAttribute("aria-label", texts.join(" "));
      figures[0].setAttribute("aria-labelledby", "");
    }
    if (headings.length) wrapper.setAttribute("aria-labelledby", headings.map(({ id }) => `${id} `).join(""));
  },
};

export default cardGestures;
