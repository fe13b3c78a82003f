import KeyCodes from "vek.util.keycodes";
import layers from "./layers";

/** While a popup blocks the page, the one on top gets an Escape. @returns Whether that has closed it. */
export default function dismissUppermost(): boolean {
  if (!layers.blockStack.length) return false;
  // A notice in a corner asks nothing.
  const popup = [...layers.openPopups].findLast((one) => one._isShown() && (one.getModal() || one.getAutoClose()));
  const init = { key: "Escape", keyCode: KeyCodes.ESCAPE, bubbles: true, cancelable: true };
  popup?._getRoot()?.dispatchEvent(new KeyboardEvent("keydown", init));
  return popup?._isShown() === false;
}
