// Controls draw a ring around what has the focus for those who use keys. WebKit also draws it around what a script
// focuses after a tap, until the tap itself has focused something: buttons get no focus by taps there.

let usesKeys = true;

function leaveOutAfterTaps(prototype: HTMLOrSVGElement): void {
  const { focus } = prototype;
  prototype.focus = function (options) {
    focus.call(this, usesKeys ? options : { focusVisible: false, ...options });
  };
}

if (navigator.vendor.startsWith("Apple")) {
  window.addEventListener("keydown", () => (usesKeys = true), true);
  window.addEventListener("pointerdown", () => (usesKeys = false), true);
  leaveOutAfterTaps(HTMLElement.prototype);
  leaveOutAfterTaps(SVGElement.prototype);
}
