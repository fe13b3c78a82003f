const TAB_STOPS = "a[href], button, input, select, textarea, [tabindex]";

function point(node: Element, type: string, more: MouseEventInit = {}): boolean {
  const { left, top, width, height } = node.getBoundingClientRect();
  const place = { clientX: left + width / 2, clientY: top + height / 2 };
  const settings = { bubbles: true, cancelable: true, composed: true, view: window, detail: 1, ...place, ...more };
  const Kind = type.startsWith("pointer") ? PointerEvent : MouseEvent;
  return node.dispatchEvent(new Kind(type, settings));
}

/** What a person does with mouse and keys, as the events that a browser makes of it. */
const user = {
  click(node: Element): void {
    point(node, "pointerdown");
    if (point(node, "mousedown")) {
      const target = node.closest<HTMLElement>(TAB_STOPS);
      if (target) target.focus({ preventScroll: true });
      else user.leave();
    }
    point(node, "pointerup");
    point(node, "mouseup");
    point(node, "click");
  },

  /** Clicks where nothing is. */
  leave(): void {
    (document.activeElement as HTMLElement | null)?.blur();
  },

  /** Clicks into the field and replaces what stands there. */
  replace(field: HTMLInputElement, text: string): void {
    user.click(field);
    field.select();
    user.type(text);
  },

  /** Letters go where the focus is. */
  type(text: string): void {
    for (const letter of text) if (user.press(letter)) insert(letter);
  },

  /** Deletes what is selected. */
  erase(): void {
    if (user.press("Delete")) insert("");
  },

  /** @returns Whether the browser does what the key does by itself. */
  press(key: string): boolean {
    const target = document.activeElement ?? document.body;
    const keyCode = { Delete: 46, Enter: 13, Escape: 27, Tab: 9 }[key] ?? key.toUpperCase().charCodeAt(0);
    const settings = { key, keyCode, which: keyCode, bubbles: true, cancelable: true, composed: true };
    const goesOn = target.dispatchEvent(new KeyboardEvent("keydown", settings));
    if (goesOn && key === "Tab") tabOn();
    (document.activeElement ?? document.body).dispatchEvent(new KeyboardEvent("keyup", settings));
    return goesOn;
  },
};

/** What a browser does by itself, but for the checks that make it slow. */
function insert(letter: string): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement) || field.readOnly || field.disabled) return;
  field.setRangeText(letter, field.selectionStart ?? 0, field.selectionEnd ?? 0, "end");
  const inputType = letter ? "insertText" : "deleteContentForward";
  field.dispatchEvent(new InputEvent("input", { bubbles: true, composed: true, inputType, data: letter || null }));
}

function tabOn(): void {
  const stops = [...document.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(
    (node) =>
      node === document.activeElement || (node.tabIndex >= 0 && node.checkVisibility() && !node.closest("[inert]")),
  );
  const next = stops[stops.indexOf(document.activeElement as HTMLElement) + 1];
  if (next) next.focus({ preventScroll: true });
  else user.leave();
}

export default user;
