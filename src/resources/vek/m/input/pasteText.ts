import type { ControlEvent } from "vek.util.events";
import type InputBase from "../InputBase";
import copiedCells from "./copiedCells";
import textLimit from "./textLimit";

/**
 * Cells and lines are copied with the blanks and tabs around them. Where they become the whole text, no key would fit. Several
 * cells stay apart by tabs, which the field refuses.
 */
export default function pasteText(field: InputBase, event: ControlEvent): void {
  const input = event.target as HTMLInputElement;
  const { clipboardData, defaultPrevented } = event.originalEvent as ClipboardEvent;
  const text = clipboardData?.getData("text/plain") ?? "";
  const isWhole = !input.value || (input.selectionStart === 0 && input.selectionEnd === input.value.length);
  const isMeant = input.type !== "password" && !input.readOnly && !defaultPrevented;
  const cells = isMeant ? copiedCells(clipboardData) : undefined;
  const meant = cells?.join("\t") ?? (isWhole ? text.trim() : text);
  if (!isMeant || !meant || (meant === text && !cells)) return;
  event.preventDefault();
  if (textLimit.admit(field, meant)) document.execCommand("insertText", false, meant.replace(/\r\n?|\n/g, " "));
}
