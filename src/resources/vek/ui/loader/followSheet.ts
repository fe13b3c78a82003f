import nextTry from "./nextTry";
import request from "./request";

/** Before each further try that whoever has asked for the sheet waits for. */
const PAUSES = request.pauses;
/** Where there is no line at all, as in a tunnel, the page goes on without the sheet and gets it afterwards. */
const LATER_PAUSES = [5000, 10_000, 20_000, 40_000, 60_000, 60_000, 60_000];

const followed = new WeakSet<EventTarget>();

/**
 * Says on a style sheet's link, and to `tell`, how its load has ended. A request that was lost on the way is repeated
 * first: without one of its sheets, a page lays its parts over each other.
 */
export default function followSheet(link: HTMLLinkElement, tell: (isLoaded: boolean) => void, tries = 0): void {
  const end = (isLoaded: boolean) => {
    link.setAttribute("data-vek-ui-ready", String(isLoaded));
    if (tries <= PAUSES.length) tell(isLoaded);
  };
  followed.add(link);
  link.addEventListener("load", () => end(true));
  link.addEventListener("error", async () => {
    const { href } = link;
    const status = await request.findStatus(href);
    const pause = PAUSES[tries] ?? (status === 0 ? LATER_PAUSES[tries - PAUSES.length] : undefined);
    const isOver = !pause || !request.wasLost(href, status);
    if (isOver || tries === PAUSES.length) end(false);
    if (isOver) return;
    await nextTry(pause);
    const isReplaced = () => !link.isConnected || link.href !== href;
    if (isReplaced()) return;
    const next = link.cloneNode() as HTMLLinkElement;
    next.removeAttribute("id");
    // Where only a sheet that it imports is missing, the page has its looks from this one until the next has come.
    const takePlace = () => {
      // Whoever chooses another theme later gets it by this same link.
      next.onload = next.onerror = null;
      if (isReplaced()) return next.remove();
      next.id = link.id;
      link.remove();
    };
    next.onload = next.onerror = takePlace;
    followSheet(next, tell, tries + 1);
    link.after(next);
  });
}

// The sheets that stand in the page's markup. An error's listeners at the link itself come after this one.
document.addEventListener(
  "error",
  ({ target }) => {
    if (target instanceof HTMLLinkElement && target.rel === "stylesheet" && !followed.has(target)) {
      followSheet(target, () => {});
    }
  },
  true,
);
