import { cdp } from "vitest/browser";
import user from "../user";

type Browser = { send(command: string, parameters: object): Promise<void> };

const browser = () => cdp() as unknown as Browser;

/** The ways in which a text gets into a field. But for `fillIn`, it replaces what stands there. */
const hand = {
  type(text: string): void {
    selectAll();
    if (!text) hand.press("Delete");
    hand.typeOn(text);
  },

  /** The letters that come after the focus has gone are lost. */
  typeOn(text: string): void {
    for (const letter of text) {
      if (document.activeElement === document.body) return;
      user.press(letter, () => document.execCommand("insertText", false, letter));
    }
  },

  press(key: string): void {
    const isInText = document.activeElement?.matches("input, textarea");
    const edit = isInText && { Backspace: "delete", Delete: "forwardDelete" }[key];
    user.press(key, edit ? () => document.execCommand(edit) : undefined);
  },

  paste(text: string): void {
    selectAll();
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true, composed: true });
    if (document.activeElement?.dispatchEvent(paste)) document.execCommand("insertText", false, text);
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
    const { left, top, width, height } = node.getBoundingClientRect();
    const place = { clientX: left + width * share, clientY: top + height / 2 };
    const touch = new Touch({ identifier: 1, target: node, pageX: place.clientX, pageY: place.clientY, ...place });
    const send = (type: string, touches: Touch[]) =>
      node.dispatchEvent(
        new TouchEvent(type, {
          touches,
          targetTouches: touches,
          changedTouches: [touch],
          bubbles: true,
          cancelable: true,
        }),
      );
    const goesOn = send("touchstart", [touch]);
    if (send("touchend", []) && goesOn && node.isConnected) user.click(node, share);
  },
};

function selectAll(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
}

export default hand;
