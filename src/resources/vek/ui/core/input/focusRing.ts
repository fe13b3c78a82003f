// Controls draw a ring around what has the focus for those who use keys. Browsers also draw it around what a script focuses
// after a press, until the press itself has focused something: where it doesn't, as on WebKit's buttons, or where a script
// comes first, as on the rows of lists.

let usesKeys = true;

function leaveOutAfterPresses(prototype: HTMLOrSVGElement): void {
  const { focus } = prototype;
  prototype.focus = function (options) {
    focus.call(this, usesKeys ? options : { focusVisible: false, ...options });
  };
}

window.addEventListener("keydown", () => (usesKeys = true), true);
window.addEventListener("pointerdown", () => (usesKeys = false), true);
leaveOutAfterPresses(HTMLElement.prototype);
leaveOutAfterPresses(SVGElement.prototype);
