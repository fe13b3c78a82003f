/** Has the target take a key that was pressed elsewhere. The browser does its own part where the focus is by then. */
export default function redirectKey(stroke: KeyboardEvent, target = document.activeElement): void {
  stroke.stopImmediatePropagation();
  const again = new KeyboardEvent("keydown", stroke);
  if (!target?.dispatchEvent(again)) stroke.preventDefault();
}
