/*
 * Wraps IndexedDB's event-based requests in promises for a database with two stores, one for
 * content and one for metadata. `openDatabase` gives the connection, the constructor opens one
 * read-write transaction on it, and `run` carries out the work and waits for the transaction to
 * end. An instance serves for one `run`, since a finished transaction takes no more requests.
 */
import log from "vek.util.log";

export interface Layout {
  databaseName: string;
  _contentStoreName: string;
  _metadataStoreName: string;
}

/** A transaction over both stores of the cache's database. */
export default class CacheTransaction {
  private readonly transaction: IDBTransaction;

  constructor(
    database: IDBDatabase | undefined,
    private readonly layout: Layout,
  ) {
    if (!database) throw new Error("The database is closed");
    this.transaction = database.transaction([layout._contentStoreName, layout._metadataStoreName], "readwrite");
  }

  /** Opens the database, and creates its stores on first use. */
  static openDatabase(layout: Layout): Promise<IDBDatabase> {
    return new Promise((resolve, reject) => {
      let request: IDBOpenDBRequest;
      try {
        request = indexedDB.open(layout.databaseName, 1);
      } catch (error) {
        logFailure("Could not open Cache Manager database.", error);
        return reject((error as Error).message);
      }
      // Runs only if the browser has no database of this name at version 1 yet.
      request.onupgradeneeded = () => createStores(request.result, layout);
      request.onsuccess = () => {
        // Removes the handler that `createStores` may have set, so later errors aren't logged
        // through it.
        request.result.onerror = null;
        resolve(request.result);
      };
      request.onerror = () => {
        logFailure("Could not initialize Cache Manager database.", request.error);
        reject(request.error);
      };
    });
  }

  get content(): IDBObjectStore {
    return this.transaction.objectStore(this.layout._contentStoreName);
  }

  get metadata(): IDBObjectStore {
    return this.transaction.objectStore(this.layout._metadataStoreName);
  }

  /** Gives the work's request once the whole transaction is stored. Work that throws leaves nothing behind. */
  run<Request>(work: (transaction: CacheTransaction) => Request): Promise<Request> {
    const { transaction } = this;
    return new Promise((resolve, reject) => {
      try {
        // The work must make its requests before it returns, since the transaction commits by
        // itself when none are pending.
        const request = work(this);
        transaction.oncomplete = () => resolve(request);
        // The error is null when `abort` was called without a failed request.
        transaction.onabort = () => reject(transaction.error ?? new Error("The transaction was aborted"));
      } catch (error) {
        // Rejecting first makes the thrown error the one that callers see.
        reject(error);
        transaction.abort();
      }
    });
  }
}

/** A failure here aborts the upgrade, and so fails the opening. */
function createStores(database: IDBDatabase, layout: Layout): void {
  database.onerror = ({ target }) => logFailure("Cache Manager error.", (target as IDBRequest).error);
  try {
    database.createObjectStore(layout._contentStoreName).createIndex("peltoversion", "peltoversion");
    database.createObjectStore(layout._metadataStoreName);
  } catch (error) {
    logFailure("Could not initialize Cache Manager object store.", error);
    throw error;
  }
}

function logFailure(text: string, error: unknown): void {
  log.error(`${text} Details: ${(error as Error | null)?.message}`);
}
