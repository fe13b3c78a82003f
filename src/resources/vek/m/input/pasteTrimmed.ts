import type { ControlEvent } from "vek.util.events";
import type InputBase from "../InputBase";
import textLimit from "./textLimit";

/** Cells and lines are copied with the blanks and tabs around them. Where they become the whole text, no key would fit. */
export default function pasteTrimmed(field: InputBase, event: ControlEvent): void {
  const input = event.target as HTMLInputElement;
  const { clipboardData, defaultPrevented } = event.originalEvent as ClipboardEvent;
  const text = clipboardData?.getData("text/plain") ?? "";
  const trimmed = text.trim();
  const isWhole = !input.value || (input.selectionStart === 0 && input.selectionEnd === input.value.length);
  const isMeant = input.type !== "password" && !input.readOnly && !defaultPrevented;
  if (!isMeant || !isWhole || !trimmed || trimmed === text) return;
  event.preventDefault();
  if (textLimit.admit(field, trimmed)) document.execCommand("insertText", false, trimmed.replace(/\r\n?|\n/g, " "));
}
