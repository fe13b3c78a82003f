import Device from "vek/ui/Device";
import layers from "./layers";
import sendEscape from "./sendEscape";

/**
 * The popup on top gets an Escape. At a desk one must block the page for that; phones and tablets have little room beside
 * any of them. @returns Whether that has closed it, or the page stays blocked: by a question, or by work that goes on.
 */
export default function dismissUppermost(): boolean {
  if (Device.system.desktop && !layers.blockStack.length) return false;
  // A notice in a corner asks nothing.
  const popup = [...layers.openPopups].findLast((one) => one._isShown() && (one.getModal() || one.getAutoClose()));
  const root = popup?._getRoot();
  if (root) sendEscape(root);
  return popup?._isShown() === false || layers.blockStack.length > 0;
}
