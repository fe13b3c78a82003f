import { Table } from "./database";
import { device } from "./device";

export function fireDocumentEvent(type: string, detail?: unknown): void {
  document.dispatchEvent(new CustomEvent(type, { detail }));
}

/** The app's event queue, on which plugins meet on Windows. Listeners get an event with `type` and `detail`. */
export const appEvents = new (class extends EventTarget {
  queueEvent({ type, detail }: { type: string; detail?: unknown }): void {
    setTimeout(() => this.dispatchEvent(new CustomEvent(type, { detail })));
  }
})();

/** Turns the browser's life cycle into the document events of a container. */
export function startEvents(): void {
  const loaded = new Promise((resolve) => {
    if (document.readyState === "complete") resolve(null);
    else addEventListener("load", resolve);
  });
  Promise.allSettled([loaded, identifyDevice()]).then(announceReadiness);
  document.addEventListener("visibilitychange", () => fireDocumentEvent(document.hidden ? "pause" : "resume"));
  for (const type of ["online", "offline"]) {
    addEventListener(type, (event) => event.target === window && fireDocumentEvent(type));
  }
  addEventListener("keydown", ({ key }) => key === "ContextMenu" && fireDocumentEvent("menubutton"));
}

async function identifyDevice(): Promise<void> {
  device.uuid = await new Table<string>("app").update("deviceId", (id) => id ?? crypto.randomUUID());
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
