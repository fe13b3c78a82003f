import type { Value } from "../../types";
import type { DataBinding } from "./_bindingMembers";
import queryOptions from "./_queryOptions";
import requestFilter from "./_requestFilter";
import type Context from "./Context";
import Cache from "./lib/_Cache";
import Helper, { type ODataError } from "./lib/_Helper";
import SyncPromise from "./lib/_SyncPromise";
import type ODataListBinding from "./ODataListBinding";

type CacheFactory = (canonicalPath: string | undefined, filter: string | undefined) => object;

/** Stand-ins for caches whose address needs the context's canonical path, or metadata for the filters. */
const cacheProxies = {
  /** The caller makes the proxy the binding's cache. Its `promise` gives the real one. */
  createCacheProxy(
    binding: DataBinding,
    create: CacheFactory,
    path?: Promise<string>,
    filter?: Promise<string>,
  ): Value {
    binding.oCache?.deregisterChange();
    const promise: Promise<Value> = Promise.all([path, filter]).then(([canonicalPath, filterText]) => {
      if (binding.oCache !== proxy) return binding.oCache;
      if (!canonicalPath) return create(undefined, filterText);
      binding.mCacheByContext ??= {};
      binding.mCacheByContext[canonicalPath] ??= create(canonicalPath, filterText);
      return binding.mCacheByContext[canonicalPath];
    });
    const read = (args: unknown[]) =>
      promise.then(
        (cache) => cache?.read(...args) ?? Promise.reject(Helper.createCanceledError("The binding's context is gone")),
        (error) => Promise.reject(new Error(`Cannot read from cache, cache creation failed: ${error}`)),
      );
    const proxy = {
      promise,
      read: (...args: unknown[]) => SyncPromise.resolve(read(args)),
      deregisterChange() {},
      refresh() {},
      resetChanges() {},
      hasPendingChanges: () => false,
      post: () => refuse("POST"),
      update: () => refuse("PATCH"),
      _delete: () => refuse("DELETE"),
    };
    return proxy;
  },

  createContextCacheProxy(binding: DataBinding, context: Context): Value {
    const create: CacheFactory = (canonicalPath) =>
      Cache.createSingle(
        binding.oModel.oRequestor,
        resourcePathOf(binding, canonicalPath),
        optionsOf(binding, context),
      );
    return replaceWhenReady(binding, cacheProxies.createCacheProxy(binding, create, context.requestCanonicalPath()));
  },

  /** Nothing for a relative list that can read from the cache above it. */
  createListCacheProxy(binding: ODataListBinding, givenContext?: Context | null): Value {
    const { aSorters: sorters, aFilters: controlFilters, aApplicationFilters: applicationFilters } = binding;
    const context = binding.isRelative() ? givenContext : undefined;
    const asksItself = binding.mQueryOptions || sorters.length || controlFilters.length || applicationFilters.length;
    if (binding.isRelative() && !(context && asksItself)) return undefined;

    const options = optionsOf(binding, context);
    const create: CacheFactory = (canonicalPath, filterText) => {
      const orderby = queryOptions.buildOrderbyOption(sorters, options.$orderby);
      const merged = queryOptions.mergeQueryOptions(options, orderby, filterText);
      return Cache.create(binding.oModel.oRequestor, resourcePathOf(binding, canonicalPath), merged);
    };
    const filter = requestFilter(binding, context, applicationFilters, controlFilters, options.$filter);
    const proxy = cacheProxies.createCacheProxy(binding, create, context?.requestCanonicalPath(), filter);
    return replaceWhenReady(binding, proxy);
  },
};

function refuse(method: string): never {
  throw new Error(`${method} request not allowed`);
}

/** Even where nothing is inherited, the model's options go with every request. */
function optionsOf(binding: DataBinding, context?: Context | null) {
  return queryOptions.getQueryOptions(binding, "", context) ?? binding.oModel.mUriParameters;
}

function resourcePathOf(binding: DataBinding, canonicalPath?: string): string {
  return Helper.buildPath(canonicalPath, binding.sPath).slice(1);
}

function replaceWhenReady(binding: DataBinding, proxy: Value): Value {
  proxy.promise.then(
    (cache: object) => {
      if (binding.oCache === proxy) binding.oCache = cache;
    },
    (error: ODataError) => {
      if (error.canceled) return;
      const message = `Failed to create cache for binding ${binding}`;
      binding.oModel.reportError(message, "vek.ui.model.odata.v4._ODataHelper", error);
    },
  );
  return proxy;
}

export default cacheProxies;
