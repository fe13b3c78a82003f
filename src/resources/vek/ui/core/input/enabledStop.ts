import choices from "vek/ui/base/choices";
import typedText from "vek/ui/base/typedText";
import dom from "vek.util.dom";
import ElementRegistry from "../ElementRegistry";
import tabStops from "./tabStops";
import typingOn from "./typingOn";

// An entry is taken when its user leaves the field, and may enable the next one. By then, Tab has gone past that.

window.addEventListener(
  "keydown",
  ({ key, shiftKey, target }) => {
    const typing = typedText.getField();
    const field = typing?._isTyping() ? typing : choices.getChooser();
    // A key that is kept for a field to come leads nowhere yet.
    if (key !== "Tab" || !field || typingOn.isKept || !(target instanceof HTMLElement)) return;
    const expected = nextStop(target, shiftKey);
    // Models tell of the entry in a task of their own, which the first of these comes before.
    setTimeout(() => setTimeout(() => goBack(field.getId(), target, expected, shiftKey)));
  },
  true,
);

function goBack(fieldId: string, left: HTMLElement, reached: HTMLElement, isBack: boolean): void {
  vek.ui.getCore().applyChanges();
  // Where the focus is elsewhere, or typing has begun, somebody means that.
  if (!isSame(document.activeElement, reached) || typedText.getField()?._isTyping()) return;
  const from = left.isConnected ? left : dom.domById(left.id);
  const stop = from && nextStop(from, isBack);
  // What the entry has become, such as a token, is no stop ahead.
  if (!stop || isSame(stop, reached) || ElementRegistry.byId(fieldId)?.getDomRef()?.contains(stop)) return;
  dom.enterField(stop);
  stop.scrollIntoView({ block: "nearest" });
}

/** Where Tab leads to. After the last stop comes the first, as in a dialog. */
function nextStop(from: HTMLElement, isBack: boolean): HTMLElement {
  const scope = from.closest("[data-vek-ui-popup]") ?? document.body;
  const walker = document.createTreeWalker(scope, NodeFilter.SHOW_ELEMENT);
  walker.currentNode = from;
  const step = () => (isBack ? walker.previousNode() : walker.nextNode()) as HTMLElement | null;
  let node = step();
  while (node && !tabStops.has(node)) node = step();
  return node ?? tabStops.within(scope).at(isBack ? -1 : 0) ?? from;
}

/** A drawing may have replaced the node. */
const isSame = (one: Element | null, other: Element) => one === other || Boolean(one?.id && one.id === other.id);
