import KeyCodes from "vek.util.keycodes";

const TAB_STOPS = "a[href], button, input, select, textarea, [tabindex]";
const COMMON = { bubbles: true, cancelable: true, composed: true };

let isShiftDown = false;
/** Lets the last key come up, while that is still down. */
let comeUp: (() => void) | undefined;

/** @param share Where the pointer is between the node's left and right edge. */
function point(node: Element, type: string, share: number, more: MouseEventInit = {}): boolean {
  const { left, top, width, height } = node.getBoundingClientRect();
  const place = { clientX: left + width * share, clientY: top + height / 2 };
  const settings = { ...COMMON, shiftKey: isShiftDown, view: window, detail: 1, ...place, ...more };
  const Kind = type.startsWith("pointer") ? PointerEvent : MouseEvent;
  return node.dispatchEvent(new Kind(type, settings));
}

/** What a person does with mouse and keys, as the events that a browser makes of it. */
const user = {
  withShift(act: () => void): void {
    isShiftDown = true;
    try {
      act();
    } finally {
      isShiftDown = false;
    }
  },

  click(node: Element, share = 0.5): void {
    user.drag(node, share, share);
  },

  /** Within a node; without a way, that is a click. */
  drag(node: Element, from: number, to: number): void {
    point(node, "pointerdown", from);
    if (point(node, "mousedown", from)) {
      const target = node.closest<HTMLElement>(TAB_STOPS);
      if (target) target.focus({ preventScroll: true });
      else user.leave();
    }
    if (from !== to) for (const type of ["pointermove", "mousemove"]) point(node, type, to);
    for (const type of ["pointerup", "mouseup", "click"]) point(node, type, to);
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
    for (const letter of text) user.press(letter, () => insert(letter));
  },

  /** Where the caret is. */
  paste(text: string): void {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    const paste = new ClipboardEvent("paste", { clipboardData, ...COMMON });
    if (document.activeElement?.dispatchEvent(paste)) insert(text, "insertFromPaste");
  },

  /** Deletes what is selected. */
  erase(): void {
    user.press("Delete", () => insert("", "deleteContentForward"));
  },

  /** Fast hands let the last key come up only after the next has gone down. */
  isFast: false as boolean,

  rest(): void {
    comeUp?.();
    comeUp = undefined;
  },

  /** @param act What the browser does with the key by itself, if nobody prevents it. */
  press(key: string, act = key === "Tab" ? tabOn : () => {}): void {
    const name = key.replace(/(?!^)[A-Z]/g, "_$&").toUpperCase() as keyof typeof KeyCodes;
    const keyCode = KeyCodes[name] ?? key.toUpperCase().charCodeAt(0);
    const send = (type: string, code = keyCode) => {
      const settings = { ...COMMON, shiftKey: isShiftDown, key, keyCode: code, which: code };
      return (document.activeElement ?? document.body).dispatchEvent(new KeyboardEvent(type, settings));
    };
    if (send("keydown") && (key.length > 1 || send("keypress", key.charCodeAt(0)))) act();
    user.rest();
    comeUp = () => send("keyup");
    if (!user.isFast) user.rest();
  },
};

/** What a browser does by itself, but for the checks that make it slow. */
function insert(text: string, inputType = "insertText"): void {
  const field = document.activeElement;
  if (!(field instanceof HTMLInputElement) || field.readOnly || field.disabled) return;
  field.setRangeText(text, field.selectionStart ?? 0, field.selectionEnd ?? 0, "end");
  field.dispatchEvent(new InputEvent("input", { bubbles: true, composed: true, inputType, data: text || null }));
}

function tabOn(): void {
  const stops = [...document.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(
    (node) =>
      node === document.activeElement || (node.tabIndex >= 0 && node.checkVisibility() && !node.closest("[inert]")),
  );
  const next = stops[stops.indexOf(document.activeElement as HTMLElement) + 1];
  if (next) next.focus({ preventScroll: true });
  else user.leave();
  if (next instanceof HTMLInputElement) next.select();
}

export default user;
