import RenderLoop from "vek/ui/core/RenderLoop";
import dom from "vek.util.dom";
import MutationObserver from "../MutationObserver";

const ID = "overlay-container";

let node: HTMLElement | undefined;
let observer: MutationObserver | undefined;

/** What all overlays of the page share. */
export default {
  getOverlayContainer(): HTMLElement {
    node ??= dom.domById(ID) ?? document.body.appendChild(create());
    return node;
  },

  removeOverlayContainer(): void {
    const area = RenderLoop.getUIArea(node);
    // Overlays belong to their design time; one may be in the middle of its own end.
    area?.removeAllContent();
    area?.destroy();
    node?.remove();
    node = undefined;
  },

  getMutationObserver(): MutationObserver {
    observer ??= new MutationObserver();
    return observer;
  },

  destroyMutationObserver(): void {
    observer?.destroy();
    observer = undefined;
  },
};

function create(): HTMLElement {
  const created = Object.assign(document.createElement("div"), { id: ID });
  Object.assign(created.style, { top: "0px", left: "0px", right: "0px", bottom: "0px" });
  return created;
}
