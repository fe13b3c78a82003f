import type { Value } from "../../types";
import type SyncPromise from "./lib/_SyncPromise";
import type ODataMetaModel from "./ODataMetaModel";

/** Tells by their keys whether two data objects are the same entity. */
const keys = {
  /** The names of the key properties. Without metadata the entities cannot be told apart, but be shown. */
  fetchNames(metaModel: ODataMetaModel, path: string): SyncPromise<string[] | undefined> {
    return metaModel.fetchObject("$Type/$Key", metaModel.getMetaContext(path)).catch(() => undefined);
  },

  /** Nothing where the data lack a part of the key. */
  of(entity: Value, names: string[] = []): string | undefined {
    const values = entity ? names.map((name) => entity[name]) : [];
    return values.length && !values.includes(undefined) ? JSON.stringify(values) : undefined;
  },
};

export default keys;
