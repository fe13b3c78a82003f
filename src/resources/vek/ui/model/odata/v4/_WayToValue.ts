import type { Value, Values } from "../../types";
import entities, { type Place } from "./lib/_entities";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/** The way to a binding's value. It may lead to another entity than the context's, and in time to the next one. */
export default class WayToValue {
  /** Whose value it was when the way was last followed; null where it led to nobody. Nothing while that is unknown. */
  private record?: Values | null;
  /** Where the value lay then. */
  private followed?: Place;

  constructor(private readonly binding: ODataPropertyBinding) {}

  /** Whether there is a record, or may be one, that an entry could be for. */
  get hasRecord(): boolean {
    return !!this.record || (!this.isNowhere && this.leadsOn);
  }

  private get leadsOn(): boolean {
    return !this.binding.oContext?._isNowhere(this.binding.sPath);
  }

  /** Where an entry belongs. Half-typed text is only written when the way leads to the next record already. */
  get target(): Place | undefined {
    return this.record ? this.followed : this.place;
  }

  get place(): Place | undefined {
    const { oCache: cache, oContext: context, sPath: path } = this.binding;
    return cache?.place ?? context?._placeOf(path);
  }

  /** Whether the record has yet to come. */
  get isUnread(): boolean {
    return !!this.binding.oContext?._isUnread(this.binding.sPath);
  }

  /** What is there, or has been entered over it. */
  get value(): Value {
    const place = this.place as Place;
    return this.binding.oModel.oRequestor.changes.over(place, entities.valueAt(place));
  }

  /** Has the binding hear of the value where it lies now. */
  follow(): void {
    const { binding, place } = this;
    this.record = this.findRecord();
    this.followed = place;
    if (place) entities.follow(binding, place);
  }

  /** Only a path of several steps may lead to another entity in time. */
  private findRecord(): Values | null | undefined {
    const { place } = this;
    if (!this.binding.isRelative() || !this.binding.sPath.includes("/")) return undefined;
    if (!this.leadsOn) return null;
    return place && entities.isEntity(place.owner) ? place.owner : undefined;
  }

  /** Tells the other entity from the next one. */
  findRecordKey(): unknown {
    return this.record && `/${entities.addressOf(this.record)}`;
  }

  /** Whether it leads to another entity than when it was last followed. Until then it may have been unknown where it leads. */
  get hasTurned(): boolean {
    return this.record !== undefined && this.record !== this.findRecord();
  }

  get isNowhere(): boolean {
    return this.record === null;
  }
}
