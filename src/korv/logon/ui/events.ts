// The page cannot call the app. It changes the fragment of its address, which the window reports to the presenter.
import type { PageEvent } from "../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";

export type ActionSender = (actionId: string, text?: string) => void;

const STORED_PAYLOAD = "iabpayload";
const LONGEST_FRAGMENT = 2000;

/** Global, because the presenter's scripts take the events out of the queue. */
const queue = Object.assign(globalThis as object, {
  identifier: 0,
  reqId: 0,
  eventsObject: {} as Record<number, PageEvent>,
});

/** Only on Windows does the fragment carry the event itself. */
export const isDirect = new URLSearchParams(location.search).get("platform") === "windows";

/** The event waits in the page under a number, so that no log of addresses shows what the user has typed. */
export function triggerEventSecure(actionId: string, info?: unknown): void {
  queue.eventsObject[queue.identifier] = { actionId, info };
  announce(`#EVENTOCCURRED+identifier=${queue.identifier++}`);
}

export function triggerRawEvent(actionId: string, text?: string): void {
  if (isDirect) announce(text ? `#${actionId}+${text}` : `#${actionId}`);
  else triggerEventSecure(actionId, text);
}

export function triggerEvent(actionId: string, text?: string): void {
  triggerRawEvent(actionId, isDirect && text ? encodeURIComponent(text) : text);
}

export function triggerEventForJsView(actionId: string, value?: object | number): void {
  if (!isDirect) {
    triggerEventSecure(actionId, value);
    return;
  }
  if (value && typeof value === "object") Object.assign(value, { reqId: queue.reqId++ });
  const fragment = value == null ? `#${actionId}` : `#${actionId}+${encodeURIComponent(JSON.stringify(value))}`;
  if (fragment.length > LONGEST_FRAGMENT) {
    localStorage.setItem(STORED_PAYLOAD, fragment);
    announce(`#SUBMIT&${STORED_PAYLOAD}`);
  } else announce(fragment);
}

/** Goes out when all of the page's scripts have run. */
export function announceReady(): void {
  setTimeout(() => triggerEvent("READY"), 1);
}

/** Leaves nothing in the window's history. */
function announce(fragment: string): void {
  // A fragment that stays the same is not reported.
  if (location.hash === fragment) history.replaceState(null, "", "#");
  location.replace(fragment);
}
