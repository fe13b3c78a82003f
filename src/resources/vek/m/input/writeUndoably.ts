/** Replaces the text of the field that has the focus in such a way that the browser's "Undo" brings it back. */
export default function writeUndoably(input: HTMLInputElement, text: string): void {
  if (input !== document.activeElement || input.value === text) return;
  // Nobody has typed that.
  const silence = new AbortController();
  const stop = (event: Event) => event.stopImmediatePropagation();
  window.addEventListener("input", stop, { capture: true, signal: silence.signal });
  input.select();
  document.execCommand(text ? "insertText" : "delete", false, text);
  silence.abort();
}
