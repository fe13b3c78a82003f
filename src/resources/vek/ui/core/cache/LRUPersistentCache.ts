import log from "vek.util.log";
import measure from "vek.util.measure";
import type { Cache } from "./CacheManagerNOP";

/** When each entry was last used, as a number that only grows. */
interface Usage {
  __byKey__: Record<string, number>;
  __byIndex__: Record<number, string>;
  __peltoversion: string;
}

interface Entry {
  key: string;
  value: unknown;
  /** The access index at the time of writing; the present one is in the usage record. */
  lu: number;
  peltoversion: string;
}

type Work<Result> = (content: IDBObjectStore, metadata: IDBObjectStore) => IDBRequest<Result>;

const options = {
  databaseName: "pelto-cachemanager-db",
  _contentStoreName: "content-store",
  _metadataStoreName: "metadata-store",
  _metadataKey: "metadataKey",
};

/** The step in progress. Steps run one at a time, since each stores a changed copy of the whole usage record. */
let turn: Promise<unknown> = Promise.resolve();

/** A cache in the indexed database that gives up its least recently used entries when storage runs out. */
const cache = {
  name: "LRUPersistentCache",
  defaultOptions: options,
  _db: undefined as IDBDatabase | undefined,
  _metadata: emptyUsage(""),
  _mru: -1,
  _lru: -1,
  _peltoversion: "",
  getCounter: 0,

  /** What another version of the framework has stored is dropped. */
  init: (): Promise<Cache> =>
    inTurn(async () => {
      cache._peltoversion = vek.ui.version;
      log.debug("Cache Manager _initIndexedDB started");
      cache._db ??= await openDatabase();
      const stored: Usage | undefined = await transact((_content, metadata) => metadata.get(options._metadataKey));
      if (stored?.__peltoversion === cache._peltoversion) {
        adopt(stored);
        cache._mru = Number(Object.keys(stored.__byIndex__).at(-1) ?? -1);
      } else {
        await clear();
      }
      log.debug("Cache Manager  metadataLoaded. Serialization support: false, resolving initIndexDb promise");
      return cache;
    }),

  set: (key: string, value: unknown): Promise<void> =>
    inTurn(async () => {
      for (;;) {
        try {
          return await write(key, value);
        } catch (error) {
          debug(`internal set failed. Details: ${error}`);
          if ((error as DOMException | null)?.name !== "QuotaExceededError" || !countEntries()) throw error;
          await evict();
        }
      }
    }),

  get: (key: string): Promise<unknown> =>
    inTurn(async () => {
      const measurement = `[sync ] fnGet${++cache.getCounter}: total[sync]  key [${key}]`;
      measure.start(measurement, "CM", "LRUPersistentCache");
      debug(`get for key [${key}]...`);
      const entry: Entry | undefined = await transact((content) => content.get(key)).catch((error) => {
        log.error(`Cache Manager cannot get entry with key: ${key}. Details: ${error.message}`);
        throw error.message;
      });
      if (entry && entry.lu !== cache._mru) noteUse(key);
      debug(`get for key [${key}]...done`);
      measure.end(measurement);
      return entry?.value;
    }),

  has: (key: string): Promise<boolean> => inTurn(async () => (await transact((content) => content.count(key))) > 0),

  del: (key: string): Promise<void> =>
    inTurn(() => remove(key, -1)).catch((error) => {
      const message = `Cache Manager LRUPersistentCache: cannot delete item with key: ${key}. Details: ${error}`;
      log.error(message);
      throw message;
    }),

  reset: (): Promise<void> => inTurn(clear),

  _getCount: (): Promise<number> => inTurn(() => transact((content) => content.count())),

  _destroy(): void {
    cache._db?.close();
    cache._db = undefined;
  },
};

const debug = (message: string) => log.debug(`Cache Manager LRUPersistentCache: ${message}`);
const countEntries = () => Object.keys(cache._metadata.__byIndex__).length;

function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
  const outcome = turn.then(step);
  turn = Promise.allSettled([outcome]);
  return outcome;
}

function openDatabase(): Promise<IDBDatabase> {
  return new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(options.databaseName, 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore(options._contentStoreName).createIndex("peltoversion", "peltoversion");
      request.result.createObjectStore(options._metadataStoreName);
    };
    request.onerror = () => reject(request.error);
    request.onsuccess = () => {
      request.result.onversionchange = ({ newVersion }) => newVersion ?? cache._destroy();
      resolve(request.result);
    };
  }).catch((error) => {
    log.error(`Could not initialize Cache Manager database. Details: ${error.message}`);
    throw error;
  });
}

/** Gives the result of the work's request once the whole transaction is stored. */
function transact<Result>(work: Work<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    if (!cache._db) throw new Error("The database is closed");
    const names = [options._contentStoreName, options._metadataStoreName];
    const transaction = cache._db.transaction(names, "readwrite");
    const request = work(transaction.objectStore(names[0]), transaction.objectStore(names[1]));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? new Error("The transaction was aborted"));
  });
}

/** Stores a change of the content together with the usage record, which counts only once both are stored. */
async function commit(usage: Usage, change: (content: IDBObjectStore) => void): Promise<void> {
  await transact((content, metadata) => {
    change(content);
    return metadata.put(usage, options._metadataKey);
  });
  adopt(usage);
}

function write(key: string, value: unknown): Promise<void> {
  const entry: Entry = { key, value, lu: ++cache._mru, peltoversion: cache._peltoversion };
  return commit(withIndex(key, entry.lu), (content) => content.put(entry, key));
}

/** `restartAt` is where the counters stand when this was the last entry. */
async function remove(key: string, restartAt: number): Promise<void> {
  await commit(withIndex(key, undefined), (content) => content.delete(key));
  if (!countEntries()) cache._lru = cache._mru = restartAt;
  debug(`item with key ${key} deleted`);
}

const evict = () => remove(cache._metadata.__byIndex__[cache._lru], 0);

async function clear(): Promise<void> {
  await commit(emptyUsage(cache._peltoversion), (content) => content.clear());
  cache._mru = -1;
}

/** Nobody waits for this write. */
function noteUse(key: string): void {
  adopt(withIndex(key, ++cache._mru));
  transact((_content, metadata) => metadata.put(cache._metadata, options._metadataKey)).catch((error) =>
    log.warning(
      "Cache Manager cannot persist the information about usage of an entry. This may lead to earlier removal of " +
        `the entry if browser storage space is over. Details: ${error}`,
    ),
  );
}

function emptyUsage(version: string): Usage {
  return { __byKey__: {}, __byIndex__: {}, __peltoversion: version };
}

/** A copy of the usage record in which the key has a new index, or none. */
function withIndex(key: string, index: number | undefined): Usage {
  const pairs = Object.entries(cache._metadata.__byKey__).filter(([other]) => other !== key);
  if (index !== undefined) pairs.push([key, index]);
  return {
    __byKey__: Object.fromEntries(pairs),
    __byIndex__: Object.fromEntries(pairs.map(([name, position]) => [position, name])),
    __peltoversion: cache._peltoversion,
  };
}

function adopt(usage: Usage): void {
  cache._metadata = usage;
  // A record lists whole-number keys in ascending order.
  cache._lru = Number(Object.keys(usage.__byIndex__)[0] ?? -1);
}

export default cache;
