const waiting: (() => void)[] = [];
let isDown = false;

/** Knows whether a finger or a mouse button is down. What lies under it must not move away before the click. */
const pointerPress = {
  get isDown(): boolean {
    return isDown;
  },

  /** Acts at once or, while a pointer is down, right after the click that may come of it. */
  whenOver(act: () => void): void {
    if (isDown) waiting.push(act);
    else act();
  },
};

window.addEventListener("pointerdown", () => (isDown = true), true);
// After the last two, the page never sees the button go up.
for (const type of ["pointerup", "pointercancel", "contextmenu", "dragend"]) {
  const end = () => {
    isDown = false;
    setTimeout(() => {
      for (const act of isDown ? [] : waiting.splice(0)) act();
    });
  };
  window.addEventListener(type, end, true);
}

export default pointerPress;
