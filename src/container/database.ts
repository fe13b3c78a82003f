import { type IDBPDatabase, type IDBPObjectStore, openDB } from "idb";

/** What belongs to the device, and what a reset of the app removes. */
const DEVICE_TABLES = ["device", "contacts", "calendar"] as const;
const APP_TABLES = ["app", "preferences", "files", "vaults", "sections", "keychain", "cache", "log", "usage"] as const;
const TABLES = [...DEVICE_TABLES, ...APP_TABLES];

type TableName = (typeof TABLES)[number];

let database: Promise<IDBPDatabase> | undefined;

function open(): Promise<IDBPDatabase> {
  database ??= openDB("container", 1, {
    upgrade(created) {
      for (const name of TABLES) created.createObjectStore(name, { autoIncrement: true });
    },
  });
  return database;
}

/**
 * Phones end the connection while the app is in the background, and an opening can fail for once. Neither may cut the
 * app off from its vault until it starts anew.
 */
async function begin<Mode extends IDBTransactionMode>(names: TableName | TableName[], mode: Mode) {
  const opened = open();
  try {
    return (await opened).transaction(names, mode);
  } catch {
    if (database === opened) database = undefined;
    return (await open()).transaction(names, mode);
  }
}

const unanswered = new Set<{ abort(): void }>();
let absence: Promise<void> | undefined;

/**
 * Some browsers keep a page that is left frozen for the way back, and the next one would wait for its reads in vain.
 * Where there is no page, there is nothing to leave.
 */
globalThis.addEventListener?.("pagehide", () => {
  absence = new Promise((end) => addEventListener("pageshow", end, { once: true })).then(() => {
    absence = undefined;
  });
  giveUp();
});

function giveUp(): void {
  for (const transaction of unanswered) {
    unanswered.delete(transaction);
    try {
      transaction.abort();
    } catch {
      // It has all that it asked for, and ends by itself.
    }
  }
}

/** Removes the data even where there is no room for the preferences that are to stay. */
export async function clearAppData(keptPreferences: object): Promise<void> {
  await replaceAppData(keptPreferences).catch((error: Error) => {
    if (error.name !== "QuotaExceededError") throw error;
    return replaceAppData({});
  });
}

/** In one step, so that no start finds a part of the data. */
async function replaceAppData(keptPreferences: object): Promise<void> {
  const transaction = await begin([...APP_TABLES], "readwrite");
  await Promise.all([
    ...APP_TABLES.map((name) => transaction.objectStore(name).clear()),
    ...Object.entries(keptPreferences).map(([key, value]) => transaction.objectStore("preferences").put(value, key)),
    transaction.done,
  ]);
}

/** Lasting values by key. Operations take effect in the order in which they were asked for, awaited or not. */
export class Table<Value> {
  constructor(private readonly name: TableName) {}

  async get(key: string): Promise<Value | undefined> {
    return this.ask("readonly", (store) => store.get(key));
  }

  async entries(): Promise<[key: string, value: Value][]> {
    const [keys, values] = await this.ask("readonly", (store) => Promise.all([store.getAllKeys(), store.getAll()]));
    return keys.map((key, index) => [key as string, values[index]]);
  }

  async keys(prefix = ""): Promise<string[]> {
    const range = prefix ? IDBKeyRange.bound(prefix, `${prefix}\uffff`) : null;
    return this.ask("readonly", (store) => store.getAllKeys(range) as Promise<string[]>);
  }

  async values(): Promise<Value[]> {
    return this.ask("readonly", (store) => store.getAll());
  }

  put(key: string, value: Value): Promise<void> {
    return this.putAll([[key, value]]);
  }

  /** In one step, what takes the place of other values removes them. */
  putAll(entries: [key: string, value: Value][], removed: string[] = []): Promise<void> {
    return this.write((store) => [
      ...removed.map((key) => store.delete(key)),
      ...entries.map(([key, value]) => store.put(value, key)),
    ]);
  }

  /** Appends a value under a key that the table chooses. */
  add(value: Value): Promise<void> {
    return this.write((store) => [store.add(value)]);
  }

  delete(...keys: string[]): Promise<void> {
    return this.write((store) => keys.map((key) => store.delete(key)));
  }

  clear(): Promise<void> {
    return this.write((store) => [store.clear()]);
  }

  /** Reads and writes in one step, which no other page can come between. */
  update(key: string, change: (value: Value | undefined) => Value): Promise<Value> {
    return this.ask("readwrite", async (store) => {
      const value = change(await store.get(key));
      const stored = store.put(value, key);
      store.transaction.commit();
      await Promise.all([stored, store.transaction.done]);
      return value;
    });
  }

  /** If the page is left before the answer comes, it asks again when the user is back. */
  private async ask<Mode extends IDBTransactionMode, Result>(
    mode: Mode,
    work: (store: IDBPObjectStore<unknown, string[], TableName, Mode>) => Promise<Result>,
  ): Promise<Result> {
    if (absence) await absence;
    const store = await this.open(mode);
    const { transaction } = store;
    transaction.done.catch(() => {
      // The work tells of it, or is done anew.
    });
    unanswered.add(transaction);
    if (absence) giveUp();
    try {
      return await work(store);
    } catch (error) {
      if (unanswered.has(transaction)) throw error;
    } finally {
      unanswered.delete(transaction);
    }
    return this.ask(mode, work);
  }

  private async open<Mode extends IDBTransactionMode>(mode: Mode) {
    return (await begin(this.name, mode)).objectStore(this.name);
  }

  private async write(
    requests: (store: IDBPObjectStore<unknown, string[], TableName, "readwrite">) => Promise<unknown>[],
  ): Promise<void> {
    const store = await this.open("readwrite");
    const pending = requests(store);
    // Handed over at once, so that the write survives a navigation that follows without waiting.
    store.transaction.commit();
    await Promise.all([...pending, store.transaction.done]);
  }
}
