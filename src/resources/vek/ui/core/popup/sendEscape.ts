import KeyCodes from "vek.util.keycodes";

/** Presses Escape in a popup that doesn't have the focus. One that is busy stays, as it does with the focus inside. */
export default function sendEscape(root: HTMLElement): void {
  const init = { key: "Escape", keyCode: KeyCodes.ESCAPE, bubbles: true, cancelable: true };
  root.dispatchEvent(new KeyboardEvent("keydown", init));
}
