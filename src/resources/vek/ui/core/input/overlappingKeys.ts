import redirectKey from "./redirectKey";

const MODIFIERS = ["Shift", "Control", "Alt", "Meta", "AltGraph"];

/** The Enter or Space that is still down. */
let down: KeyboardEvent | undefined;
/** What a control has been told that it is up, and is not yet. */
let told: string | undefined;
let isTelling = false;

/**
 * Fast hands press the next key while the last is still down, and some controls act only when that comes up. They are told
 * so before the next key does anything.
 */
function onKeyDown(stroke: KeyboardEvent): void {
  if (MODIFIERS.includes(stroke.key) || stroke.repeat) return;
  const last = down;
  down = isPress(stroke) ? stroke : undefined;
  if (!last || last.key === stroke.key) return;
  const target = document.activeElement;
  isTelling = true;
  target?.dispatchEvent(new KeyboardEvent("keyup", last));
  isTelling = false;
  told = last.key;
  // The press has led elsewhere, and the next key is meant for that.
  if (document.activeElement !== target) redirectKey(stroke);
}

/** In a text, it is a letter. */
const isPress = ({ key, target }: KeyboardEvent) =>
  key === "Enter" || (key === " " && target instanceof HTMLElement && !target.matches(":read-write"));

function onKeyUp(stroke: KeyboardEvent): void {
  if (isTelling) return;
  if (down?.key === stroke.key) down = undefined;
  if (told !== stroke.key) return;
  told = undefined;
  stroke.stopImmediatePropagation();
}

window.addEventListener("keydown", onKeyDown, true);
window.addEventListener("keyup", onKeyUp, true);
