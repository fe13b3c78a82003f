import request from "./request";

/** In milliseconds, before each further try. */
const PAUSES = [300, 1000, 3000];

/**
 * Says on a style sheet's link, and to `tell`, how its load has ended. A request that got no answer is repeated first:
 * without one of its sheets, a page lays its parts over each other.
 */
export default function followSheet(link: HTMLLinkElement, tell: (isLoaded: boolean) => void, pauses = PAUSES): void {
  const end = (isLoaded: boolean) => {
    link.setAttribute("data-vek-ui-ready", String(isLoaded));
    tell(isLoaded);
  };
  link.addEventListener("load", () => end(true));
  link.addEventListener("error", () => {
    const [pause, ...rest] = pauses;
    if (!pause || request.statusOf(link.href) !== 0) return end(false);
    setTimeout(() => {
      // Another sheet may have taken its place.
      if (!link.isConnected) return;
      const next = link.cloneNode() as HTMLLinkElement;
      followSheet(next, tell, rest);
      link.replaceWith(next);
    }, pause);
  });
}
