/**
 * Has another text written into a field. Who has selected all of it, or stands at its end, still does.
 * @returns Where the caret is.
 */
export default function keepCaret(input: HTMLInputElement, write: () => void): number | null {
  const { selectionStart, selectionEnd, value } = input;
  write();
  const caret = value && selectionStart === value.length ? input.value.length : selectionStart;
  if (input !== document.activeElement || caret === null) return caret;
  if (value && selectionStart === 0 && selectionEnd === value.length) input.select();
  else input.setSelectionRange(caret, caret);
  return caret;
}
