/*
 * Offers a key-value cache whose operations return promises, and picks the implementation behind
 * it on first use: the persistent one, or one that stores nothing. Each operation goes through
 * `perform`, which logs and measures it, then to `_callInstanceMethod`, which waits for the
 * instance if there is none yet. The instance and the start in progress are shared by all callers.
 * Switching drops the instance, so that the next operation chooses again.
 */
import Device from "vek/ui/Device";
import log from "vek.util.log";
import measure from "vek.util.measure";
import Core from "../Core";
import CacheManagerNOP, { type Cache } from "./CacheManagerNOP";
import LRUPersistentCache from "./LRUPersistentCache";

type Operation = "set" | "get" | "has" | "del" | "reset";

interface Report {
  start: string;
  done(result: unknown): string;
  failed?(error: unknown): void;
}

let operationCount = 0;
/**
 * Set only while an implementation is starting, so that calls made meanwhile share one start.
 */
let starting: Promise<Cache> | undefined;

const debug = (message: string) => log.debug(`Cache Manager: ${message}`);

/** Keeps values from one page load to the next, where that is switched on and supported; otherwise it never hits. */
const CacheManager = {
  _instance: null as Cache | null,
  _bSupportedEnvironment: undefined as boolean | undefined,

  set: (key: string, value: unknown): Promise<void> =>
    perform("set", [key, value], {
      start: `Setting value of type[${typeof value}] with key [${key}]`,
      done: () => `Setting key [${key}] completed successfully`,
      failed: (error) => log.error(`Cache Manager: Setting key [${key}] failed. Error:${error}`),
    }),

  get: <Value = unknown>(key: string): Promise<Value | undefined> =>
    perform("get", [key], {
      start: `Getting key [${key}]`,
      done: () => `Getting key [${key}] done`,
      failed: (error) => debug(`Getting key [${key}] failed. Error: ${error}`),
    }),

  has: (key: string): Promise<boolean> =>
    perform("has", [key], {
      start: `has key [${key}] called`,
      done: (result) => `has key [${key}] returned ${result}`,
    }),

  del: (key: string): Promise<void> =>
    perform("del", [key], {
      start: "del called.",
      done: () => "del completed successfully.",
      failed: (error) => debug(`del failed. Error: ${error}`),
    }),

  reset: (): Promise<void> =>
    perform("reset", [], {
      start: "Reset called.",
      done: () => "Reset completed successfully.",
      failed: (error) => debug(`Reset failed. Error: ${error}`),
    }),

  _switchOff: (): Promise<void> => switchTo(false),

  async _switchOn(): Promise<void> {
    // When the cache is on already, the running instance is kept.
    if (!Core.getConfiguration().isPeltoCacheOn()) await switchTo(true);
  },

  async _getInstance(): Promise<Cache> {
    debug("Initialization...");
    if (CacheManager._instance) return CacheManager._instance;
    // Cleared after a failure too, so the next call tries again instead of getting the same
    // rejection.
    starting ??= start().finally(() => {
      starting = undefined;
    });
    return starting;
  },

  _findImplementation(): Cache {
    // The environment is examined only if the configuration allows the cache.
    if (Core.getConfiguration().isPeltoCacheOn() && CacheManager._isSupportedEnvironment()) return LRUPersistentCache;
    log.warning("Pelto Cache Manager is switched off");
    return CacheManagerNOP;
  },

  async _callInstanceMethod(operation: Operation, args: unknown[]): Promise<unknown> {
    debug(CacheManager._instance ? "calling instance..." : "getting instance...");
    const cache = CacheManager._instance ?? (await CacheManager._getInstance());
    return Reflect.apply(cache[operation], cache, args);
  },

  _isSupportedEnvironment(): boolean {
    const { browser, system } = Device;
    const oldest: Record<string, number> = { [browser.BROWSER.CHROME]: 49, [browser.BROWSER.INTERNET_EXPLORER]: 11 };
    // A browser that isn't in the table leads to a comparison with undefined, which is false. The
    // answer is kept for later calls.
    CacheManager._bSupportedEnvironment ??= system.desktop && browser.version >= oldest[browser.name ?? ""];
    return CacheManager._bSupportedEnvironment;
  },
};

function perform<Result>(operation: Operation, args: unknown[], report: Report): Promise<Result> {
  // A first call `get("a")` yields `  get[a]- #1`. The number keeps calls for the same key apart
  // while they overlap.
  const id = `  ${operation}[${args[0] ?? ""}]- #${++operationCount}`;
  for (const kind of ["[async]", "[sync ]"]) measure.start(kind + id, "CM", ["CacheManager", operation]);
  debug(report.start);
  const outcome = CacheManager._callInstanceMethod(operation, args).then(
    (result) => {
      debug(report.done(result));
      return result as Result;
    },
    (error) => {
      report.failed?.(error);
      // Reporting doesn't swallow the failure: the caller still gets the rejection.
      throw error;
    },
  );
  // The synchronous part ends once the promise exists, the asynchronous one when it settles.
  measure.end(`[sync ]${id}`);
  return outcome.finally(() => measure.end(`[async]${id}`));
}

async function start(): Promise<Cache> {
  measure.start("[sync ] _initImplementation", "CM", ["CacheManager"]);
  // Not awaited here, so that the measurement covers just the synchronous part of `init`.
  const ready = CacheManager._findImplementation().init();
  measure.end("[sync ] _initImplementation");
  const cache = await ready;
  CacheManager._instance = cache;
  log.debug(`Cache Manager initialized with implementation [${cache.name}], resolving _getInstance promise`);
  return cache;
}

async function switchTo(on: boolean): Promise<void> {
  // A start that is under way would otherwise put the old implementation back.
  if (starting) await Promise.allSettled([starting]);
  // For the persistent cache this closes the database but deletes no entries.
  CacheManager._instance?._destroy();
  CacheManager._instance = null;
  Core.getConfiguration().setPeltoCacheOn(on);
}

export default CacheManager;
