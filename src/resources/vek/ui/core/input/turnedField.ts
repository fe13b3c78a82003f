/** Where users type, as long as that is in sight. */
let shown: Element | undefined;
let width = window.innerWidth;

const sight = new IntersectionObserver((changes) => {
  const { isIntersecting, target } = changes[changes.length - 1];
  shown = isIntersecting ? target : undefined;
});

function onFocusIn({ target }: FocusEvent): void {
  sight.disconnect();
  shown = undefined;
  if (target instanceof Element && target.matches("input:read-write, textarea:read-write")) sight.observe(target);
}

/**
 * Browsers bring the field into sight when the keyboard opens, but not when the device is turned with it. The height alone
 * also changes with the browser's bars, while users scroll.
 */
function onResize(): void {
  if (window.innerWidth === width) return;
  width = window.innerWidth;
  const field = shown;
  // By then the page has its new size, too.
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      if (field === document.activeElement) field?.scrollIntoView({ block: "nearest" });
    }),
  );
}

window.addEventListener("focusin", onFocusIn, true);
window.addEventListener("resize", onResize);
