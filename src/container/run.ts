// What a native container keeps in its memory: it outlives the app's navigations, but not the app.

import { fromBase64, newId, randomBytes, toBase64, utf8 } from "./bytes";
import type { LogLevel } from "./calls";

export interface AppRun {
  id: string;
  logLevel?: LogLevel;
  launchpadUrl?: string;
  cacheEnabled?: boolean;
  lifecycleManaged?: boolean;
  /** What the logon core was initialised with. */
  app?: { id: string; vaultOnly: boolean; multiUser: boolean };
  /** The active device user. */
  userId?: string;
  openVault?: { id: string; secret: string; lockTimeout: number };
  /** When the app went into the background. */
  pausedAt?: number;
}

const SLOT = "containerRun";
const HANDOVER_SECONDS = 120;

export const run: AppRun = { id: newId() };

/**
 * Leaves the run for the next page of this tab. It lies in the session storage only between the two pages, masked by a
 * one-time pad in a short-lived cookie, so that whatever the browser saves of a session is soon worthless.
 */
export function handOver(): void {
  const plain = utf8(JSON.stringify(run));
  const pad = randomBytes(plain.length);
  setPad(run.id, toBase64(pad), HANDOVER_SECONDS);
  sessionStorage.setItem(SLOT, `${run.id} ${toBase64(mask(plain, pad))}`);
}

/** Continues the run that the page before has left, if any. It can be taken once. */
export function takeOver(): void {
  const [id, masked] = sessionStorage.getItem(SLOT)?.split(" ") ?? [];
  if (!id) return;
  const prefix = `${SLOT}-${id}=`;
  const cookie = document.cookie.split("; ").find((entry) => entry.startsWith(prefix));
  sessionStorage.removeItem(SLOT);
  setPad(id, "", 0);
  if (!cookie) return;
  const plain = mask(fromBase64(masked), fromBase64(cookie.slice(prefix.length)));
  Object.assign(run, JSON.parse(new TextDecoder().decode(plain)));
}

const mask = (bytes: Uint8Array, pad: Uint8Array) => bytes.map((byte, index) => byte ^ pad[index]);

function setPad(id: string, pad: string, seconds: number): void {
  // biome-ignore lint/suspicious/noDocumentCookie: a page that is going away cannot wait for the cookie store
  document.cookie = `${SLOT}-${id}=${pad}; Max-Age=${seconds}; Path=/; SameSite=Strict`;
}
