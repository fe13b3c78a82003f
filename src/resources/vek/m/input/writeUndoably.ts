/** Replaces the text of the field that has the focus in such a way that the browser's "Undo" brings it back. */
export default function writeUndoably(input: HTMLInputElement | null, text: string): void {
  if (!input || input !== document.activeElement || input.value === text) return;
  // Nobody has typed that.
  const silence = new AbortController();
  const stop = (event: Event) => event.stopImmediatePropagation();
  window.addEventListener("input", stop, { capture: true, signal: silence.signal });
  const inserted = selectRest(input, text);
  document.execCommand(inserted ? "insertText" : "delete", false, inserted);
  silence.abort();
}

/** Selects what differs. @returns What is to stand there. */
function selectRest(input: HTMLInputElement, text: string): string {
  const { value } = input;
  let start = 0;
  while (start < value.length && value[start] === text[start]) start++;
  if (start && input.selectionStart !== null) {
    input.setSelectionRange(0, 0);
    input.setSelectionRange(start, value.length);
    return text.slice(start);
  }
  input.select();
  return text;
}
