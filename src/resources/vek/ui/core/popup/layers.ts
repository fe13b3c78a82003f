import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import type Popup from "../Popup";
import RenderLoop from "../RenderLoop";

const BLOCK_LAYER_ID = "vek-ui-blocklayer-popup";

let lastZIndex = 1000;

/** What lies over the page: the open popups, and the one layer that blocks all beneath the uppermost modal one. */
const layers = {
  BLOCK_LAYER_ID,
  /** The lowest first. */
  openPopups: new Set<Popup>(),
  blockStack: [] as { zIndex: number; popup: Popup }[],

  getNextZIndex(): number {
    lastZIndex += 10;
    return lastZIndex;
  },

  /** The open popup whose content holds the node. */
  popupAround: (node?: EventTarget | null): Popup | undefined =>
    [...layers.openPopups].findLast((popup) => dom.containsOrEquals(popup._getRoot(), node)),

  /** Whether the block layer lies over the popup. */
  isBlocked: (popup: Popup): boolean => (layers.blockStack.at(-1)?.zIndex ?? 0) > popup._iZIndex,

  /** Before the app or the page goes: who has confirmed something means it, though the question still fades. */
  finishClosings(): void {
    for (const popup of [...layers.openPopups]) popup._finishClosing();
  },

  block(popup: Popup, styleClass?: string): void {
    const layer = dom.domById(BLOCK_LAYER_ID) ?? createBlockLayer();
    layer.className = styleClass ? `vekUiBLy ${styleClass}` : "vekUiBLy";
    layers.blockStack.push({ zIndex: popup._iZIndex - 2, popup });
    layers.blockStack.sort((lower, upper) => lower.zIndex - upper.zIndex);
    updateBlockLayer();
  },

  unblock(popup: Popup): void {
    const index = layers.blockStack.findIndex((record) => record.popup === popup);
    if (index < 0) return;
    layers.blockStack.splice(index, 1);
    updateBlockLayer();
  },
};

function createBlockLayer(): HTMLElement {
  const layer = Object.assign(document.createElement("div"), { id: BLOCK_LAYER_ID, tabIndex: 0 });
  const keepStill = (event: ControlEvent) => {
    if (!event.isMarked()) event.preventDefault();
  };
  // A press takes no focus from the popup, and a swipe does not scroll the page.
  jQuery(layer).on("mousedown touchmove", keepStill as never);
  jQuery(layer).on("click", () => layers.blockStack.at(-1)?.popup._onBlockLayerPress?.());
  return RenderLoop.getStaticAreaRef().appendChild(layer);
}

function updateBlockLayer(): void {
  const top = layers.blockStack.at(-1);
  document.documentElement.classList.toggle("vekUiBLyBack", Boolean(top));
  const style = top
    ? { zIndex: top.zIndex, visibility: "visible", display: "block" }
    : { visibility: "hidden", display: "none" };
  Object.assign(dom.domById(BLOCK_LAYER_ID)?.style ?? {}, style);
}

// Ahead of those who ask then whether something is still unsaved, or on its way.
addEventListener("beforeunload", layers.finishClosings);

export default layers;
