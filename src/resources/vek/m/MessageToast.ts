import Popup from "vek/ui/core/Popup";
import type { Anchor } from "vek/ui/core/popup/anchors";
import RenderLoop from "vek/ui/core/RenderLoop";
import Device from "vek/ui/Device";
import "./library";

export interface MessageToastOptions {
  /** How long it stays, in milliseconds. */
  duration?: number;
  width?: string;
  /** Where it docks, as for a `Popup`; by default above the middle of the window's lower edge. */
  my?: string;
  at?: string;
  of?: Anchor;
  offset?: string;
  onClose?: (() => void) | null;
}

const DURATION = 3000;
/** Clear of a page's footer. */
const LOWER_EDGE = 72;
const GAP = 8;

/** Those at the usual place, the oldest first. */
const stack = new Set<Popup>();

/** A short message that goes away by itself. */
const MessageToast = {
  show(message: string, options: MessageToastOptions = {}): void {
    const { duration = DURATION, my = "center bottom", at = "center bottom", of, offset, width = "" } = options;
    const node = Object.assign(document.createElement("div"), { className: "vekMMessageToast vekContrast" });
    node.setAttribute("role", "alert");
    node.style.width = width;
    node.textContent = message;
    RenderLoop.getStaticAreaRef().append(node);

    const popup = new Popup(node);
    popup.restoreFocus = false;
    popup.open(undefined, my, at, of, offset, "fit");
    if (!(of || offset || options.my || options.at)) stack.add(popup);
    if (stack.size === 1 && stack.has(popup)) Device.resize.attachHandler(arrange);
    arrange();

    // It waits for a reader who rests the pointer on it.
    const closeUnlessRead = () => {
      if (Device.system.desktop && node.matches(":hover")) setTimeout(closeUnlessRead, 500);
      else popup.close();
    };
    setTimeout(closeUnlessRead, duration);
    popup.attachClosed(() => {
      popup.destroy();
      node.remove();
      if (stack.delete(popup) && stack.size === 0) Device.resize.detachHandler(arrange);
      arrange();
      options.onClose?.();
    });
  },
};

/** Earlier messages make way upwards. */
function arrange(): void {
  let distance = LOWER_EDGE;
  for (const popup of [...stack].reverse()) {
    popup.setPosition(null, null, null, `0 ${-distance}`);
    distance += (popup._getRoot()?.offsetHeight ?? 0) + GAP;
  }
}

export default MessageToast;
