// The in-app window's eyes and hands in a page. The app uses them directly on pages of its own origin, and through the
// agent script on all others.

export type FormFields = [name: string, value: string][];

export type PageReport =
  | { kind: "started" | "loaded" | "moved"; url: string }
  /** The page wanted to go to another origin, and was held back so that the window can take it there. */
  | { kind: "leaving"; url: string; fields?: FormFields }
  | { kind: "failed"; url: string; message: string }
  /** The window was opened for a file, which the browser has saved. */
  | { kind: "downloaded" }
  | { kind: "back"; hasInput?: boolean };

/** `isMirror` tells the origins to which the window itself leads the page. */
export function watchPage(
  page: typeof window,
  report: (report: PageReport) => void,
  isMirror = (_origin: string) => false,
): void {
  page.addEventListener("hashchange", ({ newURL }) => report({ kind: "moved", url: newURL }));
  page.navigation?.addEventListener("navigate", (event) => {
    const { url, sameDocument } = event.destination;
    if (sameDocument || !event.cancelable || event.downloadRequest !== null) return;
    const { origin } = new URL(url);
    if (origin === page.origin || isMirror(origin)) return;
    event.preventDefault();
    const fields = event.formData ? [...event.formData].map(([name, value]) => [name, String(value)]) : undefined;
    report({ kind: "leaving", url, fields: fields as FormFields | undefined });
  });
  keepInWindow(page);
  // Escape is the back key, unless the page has something of its own to close with it.
  let hadPopup = false;
  const notePopup = () => {
    const popups = page.document.querySelectorAll("dialog, [role$=dialog], [aria-expanded=true]");
    hadPopup = [...popups].some((popup) => popup.checkVisibility({ visibilityProperty: true }));
  };
  page.addEventListener("keydown", ({ key }) => key === "Escape" && notePopup(), true);
  page.addEventListener("keydown", ({ key, defaultPrevented }) => {
    if (key === "Escape" && !defaultPrevented && !hadPopup) report({ kind: "back" });
  });
}

/** To its author the page is the top one, and the browser drops what it sends to the app's: "Sign in" would do nothing. */
function keepInWindow(page: typeof window): void {
  const stay = (element: Element | null | undefined, attribute = "target") => {
    if (/^_(top|parent)$/i.test(element?.getAttribute(attribute) ?? "")) element?.setAttribute(attribute, "_self");
  };
  const stayAll = () => stay(page.document.querySelector("base[target]"));
  const onClick = (event: Event) => {
    const [origin] = event.composedPath() as Element[];
    stayAll();
    stay(origin.closest?.("a, area"));
    stay(origin.closest?.("[formtarget]"), "formtarget");
  };
  page.addEventListener("click", onClick, true);
  page.addEventListener("submit", ({ target }) => stay(target as Element), true);
  const { prototype } = page.HTMLFormElement;
  const { submit } = prototype;
  prototype.submit = function () {
    stayAll();
    stay(this);
    submit.call(this);
  };
}

/**
 * Runs a script in a timer of the page itself: addresses that it sets are then resolved against that page, and its
 * failure is that page's. The result is a copy, as it would be over a bridge.
 */
export function runScript(page: typeof window, code: string, done: (result: unknown) => void): void {
  const runner = page.Function(
    "code",
    "done",
    `setTimeout(() => {
      let json;
      try { json = JSON.stringify((0, eval)(code)); } finally { done(json); }
    });`,
  );
  runner(code, (json?: string) => done(JSON.parse(json ?? "null")));
}
