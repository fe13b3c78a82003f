/** For a key that was pressed elsewhere: has what now has the focus take it. The browser does its own part there, too. */
export default function redirectKey(stroke: KeyboardEvent): void {
  stroke.stopImmediatePropagation();
  const again = new KeyboardEvent("keydown", stroke);
  if (!document.activeElement?.dispatchEvent(again)) stroke.preventDefault();
}
