import type { Value, Values } from "../../types";
import type Context from "./Context";
import Cache from "./lib/_Cache";
import type CollectionCache from "./lib/_CollectionCache";
import entities, { type Place } from "./lib/_entities";
import Helper, { type ODataError } from "./lib/_Helper";
import listName from "./lib/_listName";
import type SyncPromise from "./lib/_SyncPromise";
import type ODataListBinding from "./ODataListBinding";

/** A list that came with the data of another entity, in part or as a whole. */
export default class ListWithin {
  /** What the data above had there; null where their read doesn't bring the list along. */
  private found?: Value;

  constructor(
    private readonly binding: ODataListBinding,
    private readonly parent: Context,
  ) {}

  get place(): Place {
    return this.parent._placeOf(this.path);
  }

  private get path(): string {
    const { sPath } = this.binding;
    return listName(sPath, this.parent.getQueryOptions(sPath));
  }

  get isMissing(): boolean {
    return this.found === null;
  }

  /** Whether the data above have another list by now than the one that the rows were taken from. */
  get isOutdated(): boolean {
    const { found, place } = this;
    return found !== undefined && (entities.valueAt(place) ?? null) !== found;
  }

  /** @returns Holds what has come, and reads on if there is more. */
  fetch(): SyncPromise<CollectionCache> {
    const { binding, parent } = this;
    const { oRequestor: requestor, mUriParameters } = binding.oModel;
    const fetched = parent.fetchValue(this.path).catch((error: ODataError) => {
      // So what comes after all is another list.
      this.found ??= null;
      throw error;
    });
    return fetched.then((list) => {
      this.found = list ?? null;
      const members: Values[] = Array.isArray(list) ? list : (list?.value ?? []);
      const options = parent.getQueryOptions(binding.sPath) ?? mUriParameters;
      const address = Helper.buildPath(parent._getAddress(), binding.sPath);
      const cache = Cache.create(requestor, address, options);
      cache.begin(members);
      return cache;
    });
  }
}
