import type { Values } from "../../../types";
import CollectionCache from "./_CollectionCache";
import type CollectionDeletions from "./_CollectionDeletions";
import queryString from "./_queryString";
import type Requestor from "./_Requestor";
import SingleCache from "./_SingleCache";
import type SyncPromise from "./_SyncPromise";

/** Makes the caches that hold the data of bindings. */
const Cache = {
  ...queryString,

  create: (
    requestor: Requestor,
    resourcePath: string,
    queryOptions?: Values,
    deletions?: CollectionDeletions,
  ): CollectionCache => new CollectionCache(requestor, resourcePath, queryOptions, deletions),

  createSingle: (
    requestor: Requestor,
    resourcePath: string | (() => SyncPromise<string>),
    queryOptions?: Values,
    isSingleProperty?: boolean,
    isPost?: boolean,
  ): SingleCache => new SingleCache(requestor, resourcePath, queryOptions, isSingleProperty, isPost),
};

export default Cache;
