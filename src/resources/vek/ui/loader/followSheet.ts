import request, { type LoadError } from "./request";

/** In milliseconds, before each further try. */
const PAUSES = [300, 1000, 3000];

const followed = new WeakSet<EventTarget>();

/**
 * Says on a style sheet's link, and to `tell`, how its load has ended. A request that was lost on the way is repeated
 * first: without one of its sheets, a page lays its parts over each other.
 */
export default function followSheet(link: HTMLLinkElement, tell: (isLoaded: boolean) => void, pauses = PAUSES): void {
  const end = (isLoaded: boolean) => {
    link.setAttribute("data-vek-ui-ready", String(isLoaded));
    tell(isLoaded);
  };
  followed.add(link);
  link.addEventListener("load", () => end(true));
  link.addEventListener("error", async () => {
    const { href } = link;
    const [pause, ...rest] = pauses;
    if (!pause || !(await wasLost(href))) return end(false);
    setTimeout(() => {
      // Another sheet may have taken its place.
      if (!link.isConnected || link.href !== href) return;
      const next = link.cloneNode() as HTMLLinkElement;
      followSheet(next, tell, rest);
      // Where only a sheet that it imports is missing, the page has its looks from this one until the next has come.
      link.removeAttribute("id");
      for (const type of ["load", "error"]) next.addEventListener(type, () => link.remove());
      link.after(next);
    }, pause);
  });
}

async function wasLost(href: string): Promise<boolean> {
  // Some browsers don't tell, and the others only of a page's first few hundred requests.
  return request.wasLost(href, request.statusOf(href) ?? (await ask(href)));
}

const ask = (url: string): Promise<number> =>
  request.text(url, url).then(
    () => 200,
    ({ statusCode }: LoadError) => statusCode,
  );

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
