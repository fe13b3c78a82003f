import { newId } from "./bytes";
import { Table } from "./database";
import { device, platformId } from "./device";
import { secondScript } from "./secondScript";
import { isStartPage } from "./webView";

export function fireDocumentEvent(type: string, detail?: unknown): void {
  document.dispatchEvent(new CustomEvent(type, { detail }));
}

/** Work that has to end before the app is suspended. */
export type Deferral = (
  complete: (result: string) => void,
  error: (failure: unknown) => void,
  progress: (count: number) => void,
) => void;

/** The app's event queue, on which plugins meet on Windows. Listeners get an event with `type` and `detail`. */
export const appEvents = new (class extends EventTarget {
  /** Called when the app is about to be suspended. */
  oncheckpoint: ((checkpoint: { defer(work: Deferral): void }) => void) | null = null;

  queueEvent({ type, detail }: { type: string; detail?: unknown }): void {
    setTimeout(() => this.dispatchEvent(new CustomEvent(type, { detail })));
  }
})();

/**
 * Turns the browser's life cycle into the document events of a container, which is ready after its preparations. The
 * start page is ready only with its second script; what leads to the first screen begins before, with "bridgeready".
 */
export function startEvents(preparations: Promise<unknown>[]): void {
  Promise.allSettled([pageLoaded(), identifyDevice(), ...preparations]).then(() => {
    secondScript.follow(announceReadiness);
    fireDocumentEvent("bridgeready");
  });
  // A page that goes is hidden after that, which is no pause: the app stays with its next page.
  let hasGone = false;
  addEventListener("pagehide", () => {
    hasGone = true;
  });
  addEventListener("pageshow", () => {
    hasGone = false;
  });
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden) fireDocumentEvent("resume");
    else if (!hasGone) announcePause();
  });
  for (const type of ["online", "offline"]) {
    addEventListener(type, (event) => event.target === window && fireDocumentEvent(type));
  }
  addEventListener("keydown", ({ key }) => key === "ContextMenu" && fireDocumentEvent("menubutton"));
}

/**
 * A launchpad's scripts may still be on their way before its load event, and would miss the logon. That of the start
 * page also waits for the pages that its frames load ahead.
 */
function pageLoaded(): Promise<unknown> {
  const isStart = isStartPage();
  const isOver = isStart ? document.readyState !== "loading" : document.readyState === "complete";
  if (isOver) return Promise.resolve();
  return new Promise((resolve) => {
    if (isStart) document.addEventListener("DOMContentLoaded", resolve);
    else addEventListener("load", resolve);
  });
}

function announcePause(): void {
  if (platformId === "ios") fireDocumentEvent("resign");
  if (platformId === "windows") appEvents.oncheckpoint?.({ defer });
  fireDocumentEvent("pause");
}

/** A browser does not freeze a page that holds a lock. */
function defer(work: Deferral): void {
  const hold = () => new Promise((release) => work(release, release, () => {}));
  void navigator.locks.request("container-deferral", { mode: "shared" }, hold);
}

async function identifyDevice(): Promise<void> {
  const table = new Table<string>("device");
  // Only a first start writes: a full storage must not keep anyone from what it holds.
  device.uuid = (await table.get("id")) ?? (await table.update("id", (id) => id ?? newId()));
}

/** "deviceready" is a state: who asks for it after it has come is called at once. */
function announceReadiness(): void {
  const type = "deviceready";
  const listen = document.addEventListener.bind(document);
  document.addEventListener = (...args: Parameters<typeof listen>) => {
    const [name, listener] = args;
    if (name !== type) listen(...args);
    else if (typeof listener === "function") listener.call(document, new Event(type));
    else listener.handleEvent(new Event(type));
  };
  fireDocumentEvent(type);
}
