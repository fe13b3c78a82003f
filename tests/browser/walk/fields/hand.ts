import browser from "../browser";
import keyboard from "../keyboard";
import user from "../user";

/** The ways in which a text gets into a field. But for `fillIn`, it replaces what stands there. */
const hand = {
  type(text: string): void {
    selectAll();
    if (!text) hand.press("Delete");
    hand.typeOn(text);
  },

  /** With the browser's own events, and all that it does with them. */
  async keyIn(text: string): Promise<void> {
    selectAll();
    if (text) await keyboard.type(text, user.isFast);
    else await keyboard.press("Delete");
  },

  typeOn(text: string): void {
    for (const letter of text) user.press(letter, () => edit("insertText", letter));
  },

  press(key: string): void {
    const command = { Backspace: "delete", Delete: "forwardDelete", Enter: "insertLineBreak" }[key];
    user.press(key, command ? () => edit(command) : undefined);
  },

  paste(text: string): void {
    selectAll();
    hand.pasteOn(text);
  },

  pasteOn(text: string): void {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true, composed: true });
    if (document.activeElement?.dispatchEvent(paste)) edit("insertText", text);
  },

  /** A word that a phone offers above its keys comes at once, and no key tells of it. */
  async acceptProposal(text: string): Promise<void> {
    selectAll();
    await browser().send("Input.insertText", { text });
  },

  /** By an input method: the text grows, and is there for good when the user confirms it. */
  async compose(text: string): Promise<void> {
    selectAll();
    for (const length of [1, text.length]) {
      const part = text.slice(0, length);
      await browser().send("Input.imeSetComposition", { text: part, selectionStart: length, selectionEnd: length });
    }
    await browser().send("Input.insertText", { text });
  },

  /** What a browser does with the fields that it knows the user's data for. None gets the focus. */
  fillIn(field: HTMLInputElement | HTMLTextAreaElement, text: string): void {
    field.value = text;
    field.dispatchEvent(new InputEvent("input", { bubbles: true, composed: true, inputType: "insertReplacementText" }));
    field.dispatchEvent(new Event("change", { bubbles: true }));
  },

  /** With a finger, of which the browser makes a click. */
  tap(node: Element, share = 0.5): void {
    const send = finger(node, share);
    const goesOn = send("touchstart");
    if (send("touchend") && goesOn && node.isConnected) user.click(node, share);
  },

  /** A finger that has come down on the node scrolls the page, which the browser then takes over. */
  scroll(node: Element, share: number): void {
    const send = finger(node, share);
    send("touchstart");
    for (const way of [10, 25]) send("touchmove", way);
    send("touchcancel", 25);
  },
};

/** @returns Sends a touch event from so many pixels further up. False if somebody has prevented its default. */
function finger(node: Element, share: number) {
  const { left, top, width, height } = node.getBoundingClientRect();
  return (type: string, way = 0): boolean => {
    const place = { clientX: left + width * share + way / 10, clientY: top + height / 2 - way };
    const touch = new Touch({ identifier: 1, target: node, pageX: place.clientX, pageY: place.clientY, ...place });
    const touches = type === "touchstart" || type === "touchmove" ? [touch] : [];
    const fingers = { touches, targetTouches: touches, changedTouches: [touch] };
    return node.dispatchEvent(new TouchEvent(type, { ...fingers, bubbles: true, cancelable: true }));
  };
}

/** By itself the browser would give the focus back to where it was. */
function edit(command: string, text?: string): void {
  if (document.activeElement?.matches("input, textarea")) document.execCommand(command, false, text);
}

function selectAll(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
}

export default hand;
