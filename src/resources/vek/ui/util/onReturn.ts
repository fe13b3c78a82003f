import type Lifetime from "./Lifetime";

/** Calls back when the browser has a network again, and when somebody comes back to the page while it has one. */
export default function onReturn(lifetime: Lifetime, run: () => void): void {
  lifetime.listen(window, "online", run);
  lifetime.listen(document, "visibilitychange", () => {
    if (!document.hidden && navigator.onLine) run();
  });
}
