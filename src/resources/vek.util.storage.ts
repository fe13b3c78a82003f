const Type = { local: "local", session: "session", global: "global" } as const;
const DEFAULT_PREFIX = "state.key_";

export type BackingStore = Pick<Storage, "getItem" | "setItem" | "removeItem" | "clear"> &
  Partial<Pick<Storage, "key" | "length">> & { isSupported?(): boolean; getType?(): string };

export type StorageWrapper = ReturnType<typeof wrap>;

/**
 * Values as JSON under prefixed keys. Whatever the store throws shows as false or null. What an app's own store answers,
 * such as whether there was an entry, tells nothing of success.
 */
function wrap(source: string | BackingStore, givenPrefix?: string) {
  const prefix = `${givenPrefix || DEFAULT_PREFIX}-`;
  let found: { store?: BackingStore } | undefined;
  /** Not before it is needed: the browser may have to fetch the store from another process. */
  const find = () => {
    found ??= { store: typeof source === "string" ? probe(source, prefix) : source };
    return found.store;
  };
  const isSupported = () => Boolean(find()) && (find()?.isSupported?.() ?? true);

  function attempt<Result>(operation: (store: BackingStore) => Result): Result | undefined {
    try {
      const store = find();
      return store && isSupported() ? operation(store) : undefined;
    } catch {
      return undefined;
    }
  }

  const succeeds = (operation: (store: BackingStore) => unknown) => attempt((at) => operation(at) !== false) ?? false;

  return {
    isSupported,

    getType: (): string => (typeof source === "string" ? source : (source.getType?.() ?? "unknown")),

    put: (id: string, value: unknown): boolean =>
      Boolean(id) && succeeds((at) => void at.setItem(prefix + id, JSON.stringify(value))),

    // biome-ignore lint/suspicious/noExplicitAny: the caller knows what was stored.
    get: <Value = any>(id: string): Value | null =>
      (id ? attempt((at) => JSON.parse(at.getItem(prefix + id) as string)) : null) ?? null,

    remove: (id: string): boolean => Boolean(id) && succeeds((at) => void at.removeItem(prefix + id)),

    /** Removes the entries whose ids begin so. False for an empty store too. */
    removeAll: (idPrefix = ""): boolean =>
      succeeds((at) => {
        if (!at.length || !at.key) return false;
        const keys = Array.from({ length: at.length }, (_none, index) => at.key?.(index));
        for (const key of keys) if (key?.startsWith(prefix + (idPrefix ?? ""))) at.removeItem(key);
        return true;
      }),

    /** Empties the whole store, also of what others have put there. */
    clear: (): boolean => succeeds((at) => void at.clear()),
  };
}

/** The browser's store of a kind, unless it is switched off or full. */
function probe(kind: string, prefix: string): BackingStore | undefined {
  try {
    const store = (globalThis as unknown as Record<string, Storage>)[`${kind}Storage`];
    store.setItem(`${prefix}___vekpeltoTEST___`, "1");
    store.removeItem(`${prefix}___vekpeltoTEST___`);
    return store;
  } catch {
    return undefined;
  }
}

const wrappers = new Map<string, StorageWrapper>();

/** Those of the built-in kinds are shared. */
function wrapperFor(source?: string | BackingStore, prefix?: string): StorageWrapper {
  const kind = source || Type.session;
  if (typeof kind !== "string" || !Object.hasOwn(Type, kind)) return wrap(kind, prefix);
  const key = prefix && prefix !== DEFAULT_PREFIX ? `${kind}_${prefix}` : kind;
  if (!wrappers.has(key)) wrappers.set(key, wrap(kind, prefix));
  return wrappers.get(key) as StorageWrapper;
}

/** Gives the wrapper of a store, and is itself that of the session storage. */
const storage = Object.assign(wrapperFor, wrap(Type.session), { Type });
wrappers.set(Type.session, storage);

declare global {
  interface VekUtil {
    storage: typeof storage;
  }
}

vek.util.storage = storage;

export default storage;
