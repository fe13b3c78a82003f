import type { ControlEvent } from "vek.util.events";
import type InputBase from "../InputBase";
import copiedCells from "./copiedCells";
import copiedText from "./copiedText";
import textLimit from "./textLimit";

/**
 * Cells and lines are copied with the blanks and tabs around them. Where they become the whole text of a line, no key would fit.
 * Several cells stay apart by tabs, which the line refuses.
 */
export default function pasteText(field: InputBase, event: ControlEvent): void {
  const input = event.target as HTMLInputElement;
  const isLine = input.tagName === "INPUT";
  const { clipboardData, defaultPrevented } = event.originalEvent as ClipboardEvent;
  const text = copiedText(clipboardData);
  const isWhole = !input.value || (input.selectionStart === 0 && input.selectionEnd === input.value.length);
  const isMeant = input.type !== "password" && !input.readOnly && !defaultPrevented;
  const cells = isMeant && isLine ? copiedCells(clipboardData) : undefined;
  const meant = cells?.join("\t") ?? (isLine && isWhole ? text.trim() : text);
  if (!isMeant || !meant || (meant === clipboardData?.getData("text/plain") && !cells)) return;
  event.preventDefault();
  const shown = isLine ? meant.replace(/\r\n?|\n/g, " ") : meant;
  if (textLimit.admit(field, meant)) document.execCommand("insertText", false, shown);
}
