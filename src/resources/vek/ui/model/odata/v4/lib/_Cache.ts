import type { Values } from "../../../types";
import CollectionCache from "./_CollectionCache";
import queryString from "./_queryString";
import type Requestor from "./_Requestor";
import SingleCache from "./_SingleCache";
import type SyncPromise from "./_SyncPromise";

/** Makes the caches that hold the data of bindings. */
const Cache = {
  ...queryString,

  create: (...given: ConstructorParameters<typeof CollectionCache>): CollectionCache => new CollectionCache(...given),

  createSingle: (
    requestor: Requestor,
    resourcePath: string | (() => SyncPromise<string>),
    queryOptions?: Values,
    isSingleProperty?: boolean,
    isPost?: boolean,
  ): SingleCache => new SingleCache(requestor, resourcePath, queryOptions, isSingleProperty, isPost),
};

export default Cache;
