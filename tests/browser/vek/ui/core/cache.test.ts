import CacheManager from "vek/ui/core/cache/CacheManager";
import LRUPersistentCache from "vek/ui/core/cache/LRUPersistentCache";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

async function restart() {
  await CacheManager._switchOff();
  await CacheManager._switchOn();
}

beforeEach(restart);
afterEach(async () => {
  await restart();
  await CacheManager.reset();
});

test("first calls that come together start the cache once, and their entries outlive a restart", async () => {
  const init = vi.spyOn(LRUPersistentCache, "init");
  await Promise.all([
    CacheManager.set("a", { deep: [1] }),
    CacheManager.set("constructor", "b"),
    CacheManager.del("c"),
  ]);
  expect(init).toHaveBeenCalledOnce();
  await restart();
  expect(await Promise.all(["a", "constructor", "c"].map(CacheManager.get))).toEqual([{ deep: [1] }, "b", undefined]);
});

test("nothing is found while the cache is off, or after another version of the framework came", async () => {
  await CacheManager.set("a", 1);
  await CacheManager._switchOff();
  expect(await CacheManager.has("a")).toBe(false);
  await CacheManager._switchOn();
  vi.spyOn(vek.ui, "version", "get").mockReturnValue("0.0.1");
  expect(await CacheManager.has("a")).toBe(false);
});

test("a full storage costs the least recently used entry; any other failure costs nothing", async () => {
  for (const key of ["a", "b", "c"]) await CacheManager.set(key, key);
  await CacheManager.get("a");
  await restart();
  await CacheManager._getInstance();
  vi.spyOn(IDBObjectStore.prototype, "put").mockImplementationOnce(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  await CacheManager.set("d", "d");
  vi.spyOn(vek.util.log, "error").mockReturnValue();
  await expect(CacheManager.set("e", () => "cannot be stored")).rejects.toThrow();
  expect(await Promise.all([..."abcde"].map(CacheManager.has))).toEqual([true, false, true, true, false]);
  expect(Object.values(LRUPersistentCache._metadata.__byIndex__)).toEqual(["c", "a", "d"]);
});
