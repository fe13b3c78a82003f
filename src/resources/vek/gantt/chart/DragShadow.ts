/*
 * Builds a small SVG from clones of the dragged shapes and puts it on the page as soon as it is
 * constructed. The caller then moves it with page coordinates and has to destroy it at the end,
 * since the node and the body's cursor class stay until then.
 */
import Popup from "vek/ui/core/Popup";
import svg from "../drawer/svg";

const CURSOR_CLASS = "vekGanttDraggingCursor";
/** From the pointer, in pixels. */
const DISTANCE = 4;

/** The picture of the dragged shapes, with their number, that follows the pointer over the page. */
export default class DragShadow {
  private readonly node = document.createElement("div");

  constructor(originals: SVGGraphicsElement[], count: number) {
    // Taken from the originals, as the copies are not in the page yet and have no layout.
    const boxes = originals.map((original) => original.getBBox());
    const width = Math.max(12, ...boxes.map((box) => box.width));
    const height = Math.max(10, ...boxes.map((box) => box.height));
    this.node.id = "dragDropShadow";
    this.node.className = "vekGanttDraggingShadow";
    this.node.ariaHidden = "true";
    this.node.style.zIndex = String(Popup.getNextZIndex());
    const group = svg.append(svg.append(this.node, "svg", { id: "dragDropShadowSvg", width, height }), "g", {
      id: "dragDropShadowSvgGroup",
    });
    group.append(...originals.map((original, index) => copyToOrigin(original, boxes[index])));
    // Near the middle of the lower edge: 40 by 20 gives x 14 and y 18.
    const place = { x: width / 2 - 6, y: height - 2 };
    svg.append(
      group,
      "text",
      { class: "vekGanttDraggingCount", ...place, fill: "blue", "font-size": 12 },
      String(count),
    );
    document.body.append(this.node);
    document.body.classList.add(CURSOR_CLASS);
  }

  moveTo(pageX: number, pageY: number): void {
    this.node.style.left = `${pageX + DISTANCE}px`;
    this.node.style.top = `${pageY + DISTANCE}px`;
  }

  destroy(): void {
    this.node.remove();
    document.body.classList.remove(CURSOR_CLASS);
  }
}

function copyToOrigin(original: SVGGraphicsElement, box: DOMRect): Element {
  const copy = original.cloneNode(original.localName === "g") as SVGElement;
  // A translate left in place would push the copy out of the small picture; other parts, such as a
  // rotate, stay.
  const transform = (original.getAttribute("transform") ?? "").replace(/translate\([^)]*\)\s*/g, "");
  copy.classList.add("shadow");
  // Paths and groups have no x and y.
  const place = copy.hasAttribute("width")
    ? { x: 0, y: 0, transform: transform || undefined }
    : { transform: `translate(${-box.x} ${-box.y}) ${transform}` };
  svg.setAttributes(copy, { "fill-opacity": 0.5, ...place });
  // An inline style would win over the attribute set above.
  copy.style.removeProperty("fill-opacity");
  return copy;
}
