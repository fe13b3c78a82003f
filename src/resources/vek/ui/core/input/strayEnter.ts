import ElementRegistry from "../ElementRegistry";

const controlOf = (target: EventTarget | null): unknown => ElementRegistry.closest(target as Node)?.getId() ?? target;

/** What has the Enter that is down. */
let pressed: unknown;

/**
 * Browsers carry out what a key does where the focus is by then. So the Enter that ends one field, and leads to the next,
 * would begin a new line there, or a search.
 */
function onKeyDown(stroke: KeyboardEvent): void {
  if (stroke.key === "Enter") pressed = controlOf(stroke.target);
}

function onKeyPress(stroke: KeyboardEvent): void {
  if (!stroke.isTrusted || stroke.key !== "Enter" || controlOf(stroke.target) === pressed) return;
  stroke.stopImmediatePropagation();
  stroke.preventDefault();
}

window.addEventListener("keydown", onKeyDown, true);
window.addEventListener("keypress", onKeyPress, true);
