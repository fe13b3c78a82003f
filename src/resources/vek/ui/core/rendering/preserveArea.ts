import jQuery from "vek/ui/thirdparty/jquery";
import measure from "vek.util.measure";
import coreEventBus from "../coreEventBus";
import placeholders from "./placeholders";

const AREA_ID = "vek-ui-preserve";
const STATIC_AREA_ID = "vek-ui-static";
const MARK = "data-vek-ui-preserve";

/** A hidden place where marked nodes wait while the markup around them is replaced. */
const preserveArea = {
  getPreserveAreaRef(): HTMLElement {
    const known = document.getElementById(AREA_ID);
    if (known) return known;
    const area = Object.assign(document.createElement("div"), {
      id: AREA_ID,
      className: "vekUiHidden vekUiForcedHidden",
    });
    area.setAttribute("aria-hidden", "true");
    area.style.cssText = "width: 0; height: 0; overflow: hidden";
    return document.body.appendChild(area);
  },

  /** Moves the marked nodes under the root into the area; on request the root too, and all nodes with an id. */
  preserveContent(root: Element, preserveRoot?: boolean, preserveNodesWithId?: boolean): void {
    coreEventBus.publish("vek.ui", "__preserveContent", { domNode: root });
    const measurement = `${root.id}---preserveContent`;
    measure.start(measurement, `preserveContent for ${root.id}`, ["rendering", "preserve"]);

    const walk = (node: Element, isInPreserved: boolean) => {
      if (node.id === AREA_ID || node.id === STATIC_AREA_ID) return;
      const isMarked = node.hasAttribute(MARK);
      if (isMarked) {
        // Markup that is kept must still show where its inner part belongs.
        if (node === root || isInPreserved) node.before(placeholders.createStandBy(node.id));
        preserveArea.getPreserveAreaRef().append(node);
      } else if (preserveNodesWithId && node.id) {
        node.setAttribute(MARK, node.id);
        preserveArea.getPreserveAreaRef().append(node);
        return;
      }
      if (!node.hasAttribute("data-vek-ui-area"))
        for (const child of [...node.children]) walk(child, isInPreserved || isMarked);
    };
    for (const node of preserveRoot ? [root] : [...root.children]) walk(node, false);
    measure.end(measurement);
  },

  /** Spares the walk where it would find nothing, which is nearly everywhere. */
  hasMarkedContent: (node: Element): boolean => node.hasAttribute(MARK) || node.querySelector(`[${MARK}]`) !== null,

  findPreservedContent(id: string): JQuery {
    const nodes = [...preserveArea.getPreserveAreaRef().children] as HTMLElement[];
    return jQuery(nodes.filter((node) => node.getAttribute(MARK) === id));
  },

  markPreservableContent(nodes: JQuery, id: string): void {
    nodes.attr(MARK, id);
  },

  isPreservedContent: (node?: Element | null): boolean =>
    node?.parentElement?.id === AREA_ID && Boolean(node.getAttribute(MARK)),
};

export default preserveArea;
