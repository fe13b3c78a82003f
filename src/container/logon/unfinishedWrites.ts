// What apps are writing for the open vault's user. A page can go at any moment, and the next one then finishes its writes.
import { type Bytes, fromBase64, newId, toBase64, utf8 } from "../bytes";
import { keyFromBytes, unseal } from "../cipher";
import { openVault, vaultOfApps } from "./lock";

/** "pageObjects" are those that the page keeps in place of the vault. */
type WriteKind = "objects" | "pageObjects" | "stores" | "usage";

interface UnfinishedWrite {
  vault: { id: string; secret: string };
  kind: WriteKind;
  /** Has a JSON form. */
  change: unknown;
}

const folder = (vaultId: string, kind = "") => `containerUnfinished/${vaultId}/${kind}`;

const unfinishedWrites = new Set<UnfinishedWrite>();
/** More than the key and the encryption add to a change. */
const ADDED_LENGTH = 300;

/** The announcement that the next write takes over, with its place in the order. */
let takenOver: UnfinishedWrite | undefined;

/**
 * If the page goes before the change's end is told, by the answered function, it is kept for the next page. A change that
 * was only announced ends in `write`, which begins the real one.
 */
export function beginWrite(kind: WriteKind, change: unknown): (write?: () => void) => void {
  const vault = vaultOfApps();
  if (!vault) return (write) => write?.();
  const unfinished = takenOver ?? { vault, kind, change };
  takenOver = undefined;
  unfinishedWrites.add(unfinished);
  return (write) => {
    if (write) takenOver = unfinished;
    try {
      write?.();
    } finally {
      if (!write || takenOver) unfinishedWrites.delete(unfinished);
      takenOver = undefined;
    }
  };
}

/** Whether there would be room for everything if the page went now. */
export function canKeepUnfinished(): boolean {
  let length = 0;
  for (const { change } of unfinishedWrites) length += (utf8(JSON.stringify(change)).length * 4) / 3 + ADDED_LENGTH;
  if (!length) return true;
  const key = folder("trial");
  try {
    localStorage.setItem(key, "x".repeat(length));
    return true;
  } catch {
    return false;
  } finally {
    localStorage.removeItem(key);
  }
}

/** For a page that goes: only the local storage takes something in at once. `seal` has to do without waiting, too. */
export function keepUnfinished(seal: (secret: string, value: unknown) => Bytes): void {
  const id = `${Date.now()}-${newId()}`;
  let count = 0;
  for (const { vault, kind, change } of unfinishedWrites) {
    // In the order of the calls.
    const key = `${folder(vault.id, kind)}/${id}-${String(count++).padStart(6, "0")}`;
    try {
      localStorage.setItem(key, toBase64(seal(vault.secret, change)));
    } catch (error) {
      // A smaller one may still find room.
      if ((error as Error).name !== "QuotaExceededError") throw error;
    }
  }
  // A page that the browser keeps for the way back must not write them again.
  unfinishedWrites.clear();
}

/** Has the open vault's changes made that are left from earlier pages, oldest first. */
export async function finishWrites<Change>(kind: WriteKind, make: (change: Change) => Promise<void>): Promise<void> {
  for await (const [key, change] of changesLeft<Change>(kind)) {
    await make(change);
    localStorage.removeItem(key);
  }
}

/** For those that a later change has made pointless while there was no room for them. */
export async function dropWrites<Change>(kind: WriteKind, isPointless: (change: Change) => boolean): Promise<void> {
  for await (const [key, change] of changesLeft<Change>(kind)) if (isPointless(change)) localStorage.removeItem(key);
}

async function* changesLeft<Change>(kind: WriteKind): AsyncGenerator<[key: string, change: Change]> {
  const vault = openVault();
  if (!vault) return;
  for (const key of keysIn(`${folder(vault.id, kind)}/`)) {
    const sealed = localStorage.getItem(key);
    if (sealed) yield [key, await unseal<Change>(await keyFromBytes(fromBase64(vault.secret)), fromBase64(sealed))];
  }
}

/** For a vault that is removed. */
export function forgetWrites(vaultId: string): void {
  for (const key of keysIn(folder(vaultId))) localStorage.removeItem(key);
}

const keysIn = (start: string): string[] =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(start))
    .sort();
