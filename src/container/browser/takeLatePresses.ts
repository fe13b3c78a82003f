import { element, showLayer } from "../ui/element";

/** Milliseconds. Nobody sees sooner what a window that has gone was hiding. */
const GLANCE = 500;

/**
 * Takes what is still pressed for a window when it has gone. Whoever unlocks the app often presses Enter twice, or taps, and
 * would answer a question of the page's.
 */
export default function takeLatePresses(): void {
  // The focus stays where the page has got it back.
  const shield = element("div", { onmousedown: (event) => event.preventDefault() });
  shield.style.cssText = "position: fixed; inset: 0; z-index: 2147483000";
  const refuse = (stroke: KeyboardEvent) => {
    const isText = stroke.target instanceof Element && stroke.target.matches(":read-write");
    if (!stroke.isTrusted || !(stroke.key === "Enter" || (stroke.key === " " && !isText))) return;
    stroke.preventDefault();
    stroke.stopImmediatePropagation();
  };
  addEventListener("keydown", refuse, true);
  showLayer(shield);
  setTimeout(() => {
    shield.remove();
    removeEventListener("keydown", refuse, true);
  }, GLANCE);
}
