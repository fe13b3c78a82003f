import type { Value, Values } from "../../types";
import queryOfLink from "../client/queryOfLink";
import ODataHelper from "./_ODataHelper";
import type Context from "./Context";
import Cache from "./lib/_Cache";
import entities, { type Place } from "./lib/_entities";
import Helper, { type ODataError } from "./lib/_Helper";
import PlainValue from "./lib/_PlainValue";
import SyncPromise from "./lib/_SyncPromise";
import withValue from "./lib/_withValue";
import type ODataListBinding from "./ODataListBinding";

/** A list that came with the data of another entity, in part or as a whole. */
export default class ListWithin {
  held?: Values[];
  /** What the data above had there; nothing where their read doesn't bring the list along. */
  private found?: unknown;
  /** By address: when an entity was deleted. */
  private readonly deletedAt = new Map<string, number>();
  private further?: Promise<void>;

  constructor(
    private readonly binding: ODataListBinding,
    private readonly parent?: Context | null,
  ) {}

  get place(): Place | undefined {
    return this.parent?._placeOf(this.binding.sPath);
  }

  /** The service has more of it than has come. */
  get isPartial(): boolean {
    return !!this.held && this.binding.oModel.oRequestor.partialLists.has(this.held);
  }

  /** Whether this is another list than the one that the rows were taken from. */
  isOther(list: unknown): boolean {
    return !!this.held && list !== this.found;
  }

  /** The data above may have another list by now. */
  fetch(): SyncPromise<void> {
    const { leftAt } = this.binding.oModel.oRequestor;
    return this.fetchList().then((list) => {
      const members: Value[] = Array.isArray(list) ? list : (list?.value ?? []);
      const isPlain = members.some((member) => !Helper.isObject(member));
      if (!isPlain) this.held = members;
      else if (this.isOther(list) || !this.held) this.held = members.map(PlainValue.standFor);
      this.found = list;
      // A read that had left before a deletion still brings the entity.
      const isDeleted = (entity: Values) =>
        (leftAt.get(entity) ?? 0) < (this.deletedAt.get(entities.addressOf(entity) ?? "") ?? 0);
      if (this.deletedAt.size && this.held?.some(isDeleted)) this.drop(isDeleted);
    });
  }

  private fetchList(): SyncPromise {
    const { binding, parent } = this;
    const found = parent?.fetchValue(binding.sPath) ?? SyncPromise.resolve();
    return found.catch((error: ODataError) => {
      // A refresh has taken the place of the read, and may have been answered before it.
      if (error.canceled && parent === binding.oContext && !binding.bDestroyed) return this.fetchList();
      // So what comes after all is another list.
      this.held ??= [];
      throw error;
    });
  }

  /** Fulfilled once as many entities have come, or all that there are. */
  async readOn(length: number, groupId: string, onRequested: () => void): Promise<void> {
    while (this.isPartial && (this.held as Values[]).length < length) {
      this.further ??= this.readFurther(length, groupId, onRequested).finally(() => {
        this.further = undefined;
      });
      await this.further;
    }
  }

  private async readFurther(length: number, groupId: string, onRequested: () => void): Promise<void> {
    const { binding, held, parent } = this;
    const { oRequestor: requestor, mUriParameters } = binding.oModel;
    const before = held as Values[];
    const address = await (parent as Context).fetchCanonicalPath();
    const options = Cache.buildQueryString(ODataHelper.getQueryOptions(binding, "", parent) ?? mUriParameters);
    const range = `$skip=${before.length}&$top=${length - before.length}`;
    // Many services pass over `$skip`, or refuse it.
    const way = queryOfLink(requestor.partialLists.get(before));
    const query = way ? `?${way}` : `${options}${options ? "&" : "?"}${range}`;
    const url = `${address.slice(1)}/${binding.sPath}${query}`;
    const answer = requestor.read(url, groupId);
    onRequested();
    const { value: members, "@odata.nextLink": next }: Values = await answer;
    const value = requestor.changes.records.settle(members, Helper.dropQuery(url));
    // Another list has come meanwhile.
    if (this.held !== before) return;
    const list = [...before, ...value];
    if (value.length && (next || list.length === length)) requestor.partialLists.set(list, next);
    this.replace(list);
  }

  /** The data above don't hold these entities any more either. */
  drop(isMeant: (entity: Values) => boolean, isReadAlone?: boolean): void {
    // A list that is filtered by the service takes its rows from there again when the filter goes.
    const { place } = this;
    const list: Value = isReadAlone ? place && entities.valueAt(place) : this.held;
    if (!place || !Array.isArray(list)) return;
    const { partialLists } = this.binding.oModel.oRequestor;
    const rest = list.filter((entity) => !isMeant(entity));
    // The link leads on from a position that has moved.
    if (partialLists.has(list)) partialLists.set(rest, undefined);
    this.replace(rest);
  }

  noteDeletion(address: string): void {
    this.deletedAt.set(address, this.binding.oModel.oRequestor.tick());
  }

  private replace(list: Values[]): void {
    const { owner, path } = this.place as Place;
    const { leftAt } = this.binding.oModel.oRequestor;
    leftAt.set(list, leftAt.get(this.held ?? list) ?? 0);
    this.found = this.held = list;
    entities.merge(owner, withValue({}, path.split("/"), list));
  }
}
