import type { Values } from "../../../types";
import CollectionCache from "./_CollectionCache";
import queryString from "./_queryString";
import type Requestor from "./_Requestor";
import SingleCache from "./_SingleCache";

/** Makes the caches that hold the data of bindings. */
const Cache = {
  ...queryString,

  create: (requestor: Requestor, resourcePath: string, queryOptions?: Values): CollectionCache =>
    new CollectionCache(requestor, resourcePath, queryOptions),

  createSingle: (
    requestor: Requestor,
    resourcePath: string,
    queryOptions?: Values,
    isSingleProperty?: boolean,
    isPost?: boolean,
  ): SingleCache => new SingleCache(requestor, resourcePath, queryOptions, isSingleProperty, isPost),
};

export default Cache;
