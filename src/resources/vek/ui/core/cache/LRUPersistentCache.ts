/*
 * Stores entries in one IndexedDB store and, in another, a single record of when each was last
 * used. `init` must come first, as it opens the database and loads that record into `_metadata`.
 * The asynchronous operations queue up through `inTurn`; writes and deletions go on to `commit`,
 * which changes entry and record in one transaction. `_mru` is the newest access index handed out
 * and `_lru` the oldest one in the record, whose entry `evict` removes when a write exceeds the
 * quota.
 */
import log from "vek.util.log";
import measure from "vek.util.measure";
import type { Cache } from "./CacheManagerNOP";
import CacheTransaction from "./CacheTransaction";

/** When each entry was last used, as a number that only grows. */
interface Usage {
  /**
   * The two maps mirror each other: with a used at 3 and b at 5, this one is {a: 3, b: 5} and the
   * next is {3: a, 5: b}.
   */
  __byKey__: Record<string, number>;
  __byIndex__: Record<number, string>;
  __peltoversion: string;
}

interface Stored {
  key: string;
  value: unknown;
  /** The access index at the time of writing; the present one is in the usage record. */
  lu: number;
  peltoversion: string;
}

const NAME = "Cache Manager LRUPersistentCache:";
const WRITER = "Cache Manager: LRUPersistentCache:";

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
      cache._db ??= await CacheTransaction.openDatabase(options);
      // A null version means that the database is about to be deleted, which an open connection
      // would block. Operations after this fail until `init` opens it again.
      cache._db.onversionchange = ({ newVersion }) => newVersion ?? cache._destroy();
      const stored = await ask<Usage | undefined>(({ metadata }) => metadata.get(options._metadataKey));
      if (stored?.__peltoversion === cache._peltoversion) {
        adopt(stored);
        // The highest index comes last, so counting goes on from there; an empty record gives -1,
        // and the next index is 0.
        cache._mru = Number(Object.keys(stored.__byIndex__).at(-1) ?? -1);
      } else {
        await clear();
      }
      log.debug("Cache Manager  metadataLoaded. Serialization support: false, resolving initIndexDb promise");
      return cache;
    }),

  set: (key: string, value: unknown): Promise<void> =>
    inTurn(async () => {
      // Each round that runs out of quota evicts one entry and tries again. A value too large for
      // the storage therefore empties the cache before the call fails.
      for (;;) {
        try {
          return await write(key, value);
        } catch (error) {
          log.debug(`${WRITER} internal set failed. Details: ${error}`);
          if ((error as DOMException | null)?.name !== "QuotaExceededError") throw error;
          // With nothing left to evict, the caller gets the quota error, not the eviction's.
          await evict().catch(() => Promise.reject(error));
        }
      }
    }),

  get: (key: string): Promise<unknown> =>
    inTurn(() => read(key)).catch((error) => {
      log.error(`Cache Manager cannot get entry with key: ${key}. Details: ${error.message}`);
      throw error.message;
    }),

  // Doesn't count as a use of the entry.
  has: (key: string): Promise<boolean> => inTurn(async () => (await ask(({ content }) => content.count(key))) > 0),

  del: (key: string): Promise<void> =>
    inTurn(() => remove(key)).catch((error) => {
      const message = `${NAME} cannot delete item with key: ${key}. Details: ${error}`;
      log.error(message);
      throw message;
    }),

  reset: (): Promise<void> => inTurn(clear),

  _getCount: (): Promise<number> => inTurn(() => ask(({ content }) => content.count())),

  _destroy(): void {
    cache._db?.close();
    cache._db = undefined;
  },
};

const debug = (message: string) => log.debug(`${NAME} ${message}`);
const begin = () => new CacheTransaction(cache._db, options);
const countEntries = () => Object.keys(cache._metadata.__byIndex__).length;

/**
 * Queues a step behind the previous one, whether that succeeded or failed. A step must not await
 * another queued operation, since each would wait for the other; hence `init` calls `clear` and
 * not `reset`.
 */
function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
  const outcome = turn.then(step);
  turn = Promise.allSettled([outcome]);
  return outcome;
}

async function ask<Result>(work: (transaction: CacheTransaction) => IDBRequest<Result>): Promise<Result> {
  return (await begin().run(work)).result;
}

async function read(key: string): Promise<unknown> {
  const number = ++cache.getCounter;
  const phase = (name: string) => `[sync ] fnGet${number}: ${name}[sync]  key [${key}]`;
  debug(`get for key [${key}]...`);
  // The total ends when the promise is returned, so it doesn't include the wait for the database.
  const request = await measured(phase("total"), () =>
    measured(phase("txStart"), begin).run((transaction) => {
      const content = measured(phase("storeOpen"), () => transaction.content);
      return measured("[sync ]  _instance.get", () => content.get(key));
    }),
  );
  return measured("[sync ]  getRequest.onSuccess", () => {
    const entry: Stored | undefined = measured(phase("access result"), () => request.result);
    // Saves a write for the entry set last. From an empty cache, set a (0) and get a changes
    // nothing, but after set b (1), get a gives a the index 2.
    if (entry && entry.lu !== cache._mru) measured(phase("putMetadata"), () => noteUse(key));
    debug(`get for key [${key}]...done`);
    return entry && measured(phase("deserialize"), () => entry.value);
  });
}

/** Nobody waits for this write. */
function noteUse(key: string): void {
  // The record in memory changes at once. The transaction for storing it is created within this
  // call too, so IndexedDB runs it before those of later steps.
  adopt(withIndex(key, ++cache._mru));
  saveUsage().catch((error) =>
    log.warning(
      "Cache Manager cannot persist the information about usage of an entry. This may lead to earlier removal of " +
        `the entry if browser storage space is over. Details: ${error}`,
    ),
  );
}

const saveUsage = () => ask(({ metadata }) => metadata.put(cache._metadata, options._metadataKey));

async function write(key: string, value: unknown): Promise<void> {
  // The index is used up even if the write fails. Gaps do no harm, since only the order counts.
  const entry: Stored = { key, value, lu: ++cache._mru, peltoversion: cache._peltoversion };
  log.debug(`${WRITER} internal set with parameters: key [${key}], access index [${entry.lu}]`);
  // The database makes its copy of the value within the call.
  await commit(withIndex(key, entry.lu), (content) =>
    measured(`[sync ] internalSet: serialize[sync]  key [${key}]`, () => content.put(entry, key)),
  );
  log.debug(`${WRITER} Internal set transaction completed. ItemCount: ${countEntries()}`);
}

async function remove(key: string): Promise<void> {
  debug(`deleting item [${key}]`);
  await commit(withIndex(key, undefined), (content) => {
    content.delete(key).onsuccess = () =>
      debug(`request for deleting item [${key}] is successful, updating metadata...`);
  });
  if (!countEntries()) cache._mru = -1;
  debug(`item with key ${key} deleted`);
}

async function clear(): Promise<void> {
  await commit(emptyUsage(cache._peltoversion), (content) => content.clear());
  cache._mru = -1;
}

/** Stores a change of the content together with the usage record, which counts only once both are stored. */
async function commit(usage: Usage, change: (content: IDBObjectStore) => void): Promise<void> {
  await begin().run(({ content, metadata }) => {
    change(content);
    metadata.put(usage, options._metadataKey);
  });
  // Not reached when the transaction aborts, so the record in memory then stays as it was.
  adopt(usage);
}

/** Deletes first and alone: while storage is full, a transaction that also wrote the usage record could fail. */
async function evict(): Promise<void> {
  // An empty cache has no entry at `_lru`, be it -1 or 0, and the throw below ends the loop in
  // `set`.
  const key = cache._metadata.__byIndex__[cache._lru];
  if (key === undefined) {
    const message = `${NAME} deleteItemAndUpdateMetadata cannot find item to delete`;
    log.debug(message);
    throw message;
  }
  debug(`internalDel deleting item [${key}]...`);
  await ask(({ content }) => content.delete(key)).catch((error) => {
    log.warning(`${NAME} internalDel cannot complete delete transaction for entry with key: ${key}. Details: ${error}`);
    throw error;
  });
  debug(`internalDel deleting item [${key}]...done`);

  // The entry is gone from the store by now, so memory follows even if saving the record fails
  // below.
  adopt(withIndex(key, undefined));
  if (!countEntries()) cache._lru = cache._mru = 0;
  await saveUsage().then(
    () => debug("persistMetadata - metadata was successfully updated"),
    (error) => {
      debug(
        `persistMetadata error - metadata was not successfully persisted. Details: ${error}. Exception: ${error.message}`,
      );
      log.warning(
        `${NAME} Free space algorithm deleted item but the metadata changes could not be persisted. This won't break the functionality.`,
      );
    },
  );
}

function emptyUsage(version: string): Usage {
  return { __byKey__: {}, __byIndex__: {}, __peltoversion: version };
}

/** A copy of the usage record in which the key has a new index, or none. */
function withIndex(key: string, index: number | undefined): Usage {
  // Dropping the key first keeps one index per key: {a: 3, b: 5} with a at 6 becomes {b: 5, a: 6},
  // and once adopted, `_lru` moves from 3 to 5.
  const pairs = Object.entries(cache._metadata.__byKey__).filter(([other]) => other !== key);
  if (index !== undefined) {
    const isKnown = Object.hasOwn(cache._metadata.__byKey__, key);
    if (isKnown) debug("set/internalset - item already exists, so its indexes are updated");
    pairs.push([key, index]);
  }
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

/**
 * Ends the measurement even when the work throws, and passes on its result or error.
 */
function measured<Result>(id: string, work: () => Result): Result {
  measure.start(id, "CM", "LRUPersistentCache");
  try {
    return work();
  } finally {
    measure.end(id);
  }
}

export default cache;
