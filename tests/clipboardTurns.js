/** @type {(() => void)[]} */
const waiting = [];

/** Browsers that run side by side have one clipboard: who copies has it alone until the text is pasted. */
export const clipboardTurns = {
  /** @returns {Promise<void>} */
  takeClipboard: () => new Promise((resolve) => waiting.push(resolve) > 1 || resolve()),

  passClipboardOn() {
    waiting.shift();
    waiting[0]?.();
  },
};
