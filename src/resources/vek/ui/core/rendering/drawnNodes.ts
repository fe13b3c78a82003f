import type Control from "../Control";
import placeholders from "./placeholders";
import preserveArea from "./preserveArea";

/** Marks a node that follows a control's root and belongs to it, as a table row's second line does. Holds the control's id. */
const RELATED = "data-vek-ui-related";

/** The nodes that a drawn control takes up in the page. */
const drawnNodes = {
  /** The control's root, or what keeps its place. */
  first(control: Control): Element | null {
    const root = document.getElementById(control.getId());
    return root && !preserveArea.isPreservedContent(root) ? root : placeholders.find(control);
  },

  all(control: Control, first: Element): Element[] {
    const nodes = [first];
    for (
      let next = first.nextElementSibling;
      next?.getAttribute(RELATED) === control.getId();
      next = next.nextElementSibling
    ) {
      nodes.push(next);
    }
    return nodes;
  },

  /** Saves what is marked for keeping. @returns What is left to be replaced. */
  vacate(control: Control, first: Element): Element[] {
    const nodes = drawnNodes.all(control, first);
    for (const node of nodes) if (preserveArea.hasMarkedContent(node)) preserveArea.preserveContent(node, true);
    const standBy = preserveArea.isPreservedContent(first) && placeholders.find(control);
    return standBy ? nodes.with(0, standBy) : nodes;
  },

  /** @param holder Where the control must stand; it may have been drawn elsewhere since. */
  remove(control: Control, holder?: Element | null): void {
    const first = drawnNodes.first(control);
    if (!first || (holder && first.parentNode !== holder)) return;
    for (const node of drawnNodes.vacate(control, first)) node.remove();
  },
};

export default drawnNodes;
