import { openDB } from "idb";
import { withLock } from "../../../../../container/withLock";

const PREFIX = "vek.logon.vault.";
const IV_LENGTH = 12;

/**
 * Texts in local storage, encrypted under a key that scripts can use but not read out. The key lies in IndexedDB, and
 * each text is bound to its name. Operations run in the order of their calls.
 */
export default class LocalVault {
  private last: Promise<unknown> = Promise.resolve();

  read(name: string): Promise<string | null> {
    return this.enqueue(async () => {
      const stored = localStorage.getItem(PREFIX + name);
      if (stored === null) return null;
      const bytes = Uint8Array.from(atob(stored), (character) => character.charCodeAt(0));
      const cipher = cipherFor(name, bytes.slice(0, IV_LENGTH));
      return new TextDecoder().decode(await crypto.subtle.decrypt(cipher, await loadKey(), bytes.slice(IV_LENGTH)));
    });
  }

  write(name: string, text: string): Promise<void> {
    return this.enqueue(async () => {
      const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
      const sealed = await crypto.subtle.encrypt(cipherFor(name, iv), await loadKey(), new TextEncoder().encode(text));
      const characters = [...iv, ...new Uint8Array(sealed)].map((byte) => String.fromCharCode(byte));
      localStorage.setItem(PREFIX + name, btoa(characters.join("")));
    });
  }

  /**
   * Hands all texts on, but for those that can't be read. Another window that does the same must not bring back what has
   * been replaced since.
   */
  async moveTo(other: Pick<LocalVault, "write">): Promise<void> {
    if (!keptNames().length) return;
    await withLock("logon-vault-move", async () => {
      for (const name of keptNames()) {
        const text = await this.read(name).catch(() => null);
        if (text === null) continue;
        await other.write(name, text);
        localStorage.removeItem(PREFIX + name);
      }
    });
  }

  /** Removes every text, also those still on their way. */
  clear(): Promise<void> {
    return this.enqueue(async () => {
      for (const name of keptNames()) localStorage.removeItem(PREFIX + name);
    });
  }

  private enqueue<T>(operation: () => Promise<T>): Promise<T> {
    const result = this.last.then(operation, operation);
    this.last = result;
    return result;
  }
}

const keptNames = (): string[] =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(PREFIX))
    .map((key) => key.slice(PREFIX.length));

function cipherFor(name: string, iv: BufferSource): AesGcmParams {
  return { name: "AES-GCM", iv, additionalData: new TextEncoder().encode(name) };
}

async function loadKey(): Promise<CryptoKey> {
  // Made beforehand: a transaction would not wait for it, and two pages must not each store a key of their own.
  const fresh = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  const database = await openDB("vek.logon.vault", 1, { upgrade: (created) => created.createObjectStore("keys") });
  try {
    const { store, done } = database.transaction("keys", "readwrite");
    const kept: CryptoKey | undefined = await store.get("key");
    await Promise.all([kept ?? store.add(fresh, "key"), done]);
    return kept ?? fresh;
  } finally {
    database.close();
  }
}
