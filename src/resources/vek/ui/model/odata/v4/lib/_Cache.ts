import CollectionCache from "./_CollectionCache";
import queryString from "./_queryString";
import SingleCache from "./_SingleCache";

/** Makes the caches that hold the data of bindings. */
const Cache = {
  ...queryString,

  create: (...given: ConstructorParameters<typeof CollectionCache>): CollectionCache => new CollectionCache(...given),

  createSingle: (...given: ConstructorParameters<typeof SingleCache>): SingleCache => new SingleCache(...given),
};

export default Cache;
