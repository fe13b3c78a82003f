/** What the cache manager needs of an implementation. */
export interface Cache {
  name: string;
  /**
   * Resolves to the cache itself once the other operations may be called.
   */
  init(): Promise<Cache>;
  set(key: string, value: unknown): Promise<void>;
  /**
   * Resolves to undefined for a key that isn't stored.
   */
  get(key: string): Promise<unknown>;
  has(key: string): Promise<boolean>;
  del(key: string): Promise<void>;
  reset(): Promise<void>;
  _getCount(): Promise<number>;
  _destroy(): void;
  _db?: { close(): void };
}

/** The cache that keeps nothing. */
const CacheManagerNOP: Cache = {
  name: "CacheManagerNOP",
  init: async () => CacheManagerNOP,
  // Succeeds without storing, so callers needn't ask whether caching is on.
  async set() {},
  async get() {},
  has: async () => false,
  async del() {},
  async reset() {},
  _getCount: async () => 0,
  _destroy() {},
  _db: { close() {} },
};

export default CacheManagerNOP;
