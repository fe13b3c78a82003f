import browser from "./browser";

const CODES: Record<string, number> = {
  ...{ Backspace: 8, Tab: 9, Enter: 13, Escape: 27, " ": 32, Delete: 46 },
  ...{ End: 35, Home: 36, ArrowLeft: 37, ArrowUp: 38, ArrowRight: 39, ArrowDown: 40 },
};
const TEXTS: Record<string, string | undefined> = { Enter: "\r", " ": " " };

/** When the last key was held, in seconds. Keys that follow at once are taken for a series. */
let heldAt = 0;
/** While it is still down. */
let last = "";

/** A real one: the browser itself reports its keys, and does what it does with them. Letters go where the focus is. */
const keyboard = {
  canHold: (key: string): boolean => ["Enter", "Escape", " ", "Backspace", "Delete"].includes(key),

  /** @param isFast The key comes up only after the next has gone down. */
  async press(key: string, isFast = false): Promise<void> {
    if (key === last) await keyboard.rest();
    await send("down", key);
    await keyboard.rest();
    last = key;
    if (!isFast) await keyboard.rest();
  },

  async rest(): Promise<void> {
    const key = last;
    last = "";
    if (key) await send("up", key);
  },

  async type(text: string, isFast = false): Promise<void> {
    for (const letter of text) await keyboard.press(letter, isFast);
  },

  /** For 600 ms. */
  async hold(key: string): Promise<void> {
    if (key === last) await keyboard.rest();
    heldAt = Math.max(heldAt + 2, (performance.timeOrigin + performance.now()) / 1000);
    await send("down", key, { timestamp: heldAt });
    await keyboard.rest();
    for (const after of [0.5, 0.53, 0.57]) await send("down", key, { timestamp: heldAt + after, autoRepeat: true });
    await send("up", key, { timestamp: heldAt + 0.6 });
  },

  async undo(): Promise<void> {
    const control = { modifiers: 2, text: undefined };
    await send("down", "z", { ...control, commands: ["undo"] });
    await send("up", "z", control);
  },
};

async function send(way: "down" | "up", key: string, more: object = {}): Promise<void> {
  const isLetter = key.length === 1 && key !== " ";
  const text = way === "down" ? (isLetter ? key : TEXTS[key]) : undefined;
  const code = key === " " ? "Space" : isLetter ? "" : key;
  const windowsVirtualKeyCode = CODES[key] ?? (/\w/.test(key) ? key.toUpperCase().charCodeAt(0) : 0);
  const stroke = { key, code, windowsVirtualKeyCode, text, ...more };
  const type = way === "up" ? "keyUp" : stroke.text ? "keyDown" : "rawKeyDown";
  await browser().send("Input.dispatchKeyEvent", { type, ...stroke });
}

export default keyboard;
