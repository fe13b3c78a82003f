/*
 * Keeps the HTML nodes of an XML view across a redrawing, so that only its controls are exchanged.
 * Creating the object empties the former controls' spots and notes the scroll positions; after the
 * drawing, `putBack` moves the new control nodes into those spots and swaps the kept root for the
 * drawn one.
 */
import type Control from "../Control";
import drawnNodes from "../rendering/drawnNodes";
import placeholders from "../rendering/placeholders";
import preserveArea from "../rendering/preserveArea";
import fillPlaces from "./fillPlaces";
import ViewRenderer from "./ViewRenderer";
import type XMLView from "./XMLView";

/** An XML view's own HTML, set aside for the length of one drawing. */
export default class KeptMarkup {
  /**
   * Holds only controls that were drawn before and are still wanted, each with the comment that
   * marks its spot.
   */
  private readonly places = new Map<Control, Comment>();
  private readonly scrolled: [node: Element, left: number, top: number][];

  constructor(
    private readonly view: XMLView,
    private readonly root: HTMLElement,
    private readonly controls: Control[],
  ) {
    // Noted first, since nodes lose their scroll position when they are taken out of the page.
    this.scrolled = ownNodes(root).map((node) => [node, node.scrollLeft, node.scrollTop]);
    if (!preserveArea.isPreservedContent(root)) preserveArea.preserveContent(root, true);
    for (const control of view._aDrawnControls ?? []) this.vacate(control);
  }

  /** Moves the freshly drawn controls into their places, and the whole back into the page. */
  putBack(): void {
    const { view, root } = this;
    const drawn = placeholders.find(view);
    if (!drawn) return;
    const nodesOf = (control: Control) => {
      const first = drawn.querySelector(selectorOf(control));
      // A control that drew nothing gets a stand-by node, so its place can be found next time.
      return first ? drawnNodes.all(control, first) : [placeholders.createStandBy(control.getId())];
    };
    const { places, rest } = fillPlaces([...this.places.keys()], this.controls);
    for (const [former, controls] of places) this.places.get(former)?.replaceWith(...controls.flatMap(nodesOf));
    // Controls without a place go to the end of the root. All nodes must be moved out of `drawn`
    // before it is replaced.
    root.append(...rest.flatMap(nodesOf));
    drawn.replaceWith(root);
    if (!view.isSubView()) {
      Object.assign(root.style, { width: view.getWidth(), height: view.getHeight() });
      root.classList.toggle("vekUiViewDisplayBlock", ViewRenderer.isBlock(view));
    }
    // Works only now that the root is back in the page, as detached nodes don't scroll.
    for (const [node, left, top] of this.scrolled) if (left || top) node.scrollTo({ left, top, behavior: "instant" });
  }

  private vacate(control: Control): void {
    const first = this.root.querySelector(selectorOf(control));
    if (!first) return;
    // If a and b were drawn and b and c are wanted now, a goes without a trace and b leaves a
    // comment.
    if (this.controls.includes(control)) {
      const place = document.createComment("");
      // The marker has to be set while the control's first node is still there to show the
      // position.
      first.before(place);
      this.places.set(control, place);
    }
    for (const node of drawnNodes.vacate(control, first)) node.remove();
  }
}

/** Matches a control's root, or what keeps its place. */
function selectorOf(control: Control): string {
  const prefixes = ["", ...Object.values(placeholders.RenderPrefixes)];
  // Gives a selector list with one entry per prefix. Escaping is needed for ids with characters
  // such as "." or ":".
  return prefixes.map((prefix) => `#${CSS.escape(prefix + control.getId())}`).join();
}

/** The node and the HTML below it, without the markup of controls. */
function ownNodes(node: Element): Element[] {
  // Stops at nodes with `data-vek-ui`, but takes the starting node whether or not it has that
  // attribute.
  return [node, ...[...node.children].filter((child) => !child.hasAttribute("data-vek-ui")).flatMap(ownNodes)];
}
