// The app's side of the logon page's events. The page announces each in the fragment of its address: on Windows with
// its content, elsewhere with a number under which it waits in the page, so that no log of addresses shows a passcode.

import type { BrowserEvent, InAppBrowser } from "../../../../../../container/browser/InAppBrowser";
import { isAndroid, isWindows } from "../../../../../common/platform";
import takeEventScript from "../../../../../common/takeEventScript";
import utils from "../LogonUtils";
import type { PageEvent } from "./types";

export interface Announcement {
  word: string;
  payload?: string;
}

const STORED_PAYLOAD = "iabpayload";

/** What the address of a load report announces, if anything. */
export function readAnnouncement({ type, url }: BrowserEvent): Announcement | undefined {
  let address = url;
  if (url.includes(`#SUBMIT&${STORED_PAYLOAD}`)) {
    address = localStorage.getItem(STORED_PAYLOAD) ?? "";
    if (type === "loadstop") dropStoredPayload();
  }
  const match = decodeFragment(address).match(/#([A-Z]+)(?:\+(.*))?/s);
  return match ? { word: match[1], payload: match[2] } : undefined;
}

/** It holds what the user has typed. */
export const dropStoredPayload = (): void => localStorage.removeItem(STORED_PAYLOAD);

/** iOS reports no end of a load for a change of the fragment, Android no start. */
export function carriesEvents({ type }: BrowserEvent): boolean {
  return type === (isAndroid() ? "loadstop" : "loadstart");
}

/** Hands over the announced event. One that cannot be read is logged and dropped. */
export function fetchEvent(
  browser: InAppBrowser,
  { word, payload }: Announcement,
  receive: (event: PageEvent) => void,
): void {
  const accept = (results?: unknown[]) => {
    const event = results?.[0] as PageEvent | null | undefined;
    if (event?.actionId && typeof event.actionId === "string") receive(event);
    else utils.log("IAB invalid event (event object not in expected format).");
  };
  if (isWindows()) accept([parseEvent(word, payload)]);
  else if (word !== "EVENTOCCURRED") {
    utils.log("IAB invalid event (IAB not using new callback method to pass information).");
  } else {
    // The number becomes part of a script.
    const number = payload?.match(/^identifier=(\d+)$/)?.[1];
    if (number) browser.executeScript({ code: takeEventScript(number) }, accept);
    else accept();
  }
}

function decodeFragment(address: string): string {
  try {
    return decodeURIComponent(address.match(/#.*/s)?.[0] ?? "");
  } catch (error) {
    if (error instanceof URIError) return "";
    throw error;
  }
}

function parseEvent(actionId: string, payload: string | undefined): PageEvent | undefined {
  try {
    return { actionId, info: payload ? JSON.parse(payload) : undefined };
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
  }
}
