// How plugins tell each other what has happened: on the document, but on Windows on the app's event queue.
import { isWindows } from "./platform";

export type Notice<Args = unknown> = CustomEvent<{ id: string; args: Args } | null>;

export function listen<Args>(id: string, listener: (notice: Notice<Args>) => void, options?: { once: true }): void {
  (isWindows() ? container.appEvents : document).addEventListener(id, listener as EventListener, options);
}

/** The listeners run after the present script. */
export function announce(id: string, args: unknown): void {
  const detail = { id, args };
  if (isWindows()) container.appEvents.queueEvent({ type: id, detail });
  else setTimeout(() => container.fireDocumentEvent(id, detail));
}
