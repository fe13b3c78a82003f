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
    return (this.record === undefined ? this.findRecord() : this.record) !== null;
  }

  /** Also while half-typed text is written, though the way leads to the next record already. */
  get place(): Place {
    return this.followed ?? this.find();
  }

  private find(): Place {
    const { oCache: cache, oContext: context, sPath: path } = this.binding;
    return cache?.place ?? context?._placeOf(path) ?? entities.nowhere();
  }

  /** Whether the record has yet to come. */
  get isUnread(): boolean {
    return entities.valueAt(this.place) === undefined;
  }

  /** What is there, or has been entered over it. */
  get value(): Value {
    const { binding, place } = this;
    return binding.oModel.oRequestor.changes.over(place, entities.valueAt(place));
  }

  /** Has the binding hear of the value where it lies now. */
  follow(): void {
    this.record = this.findRecord();
    this.followed = this.find();
    entities.follow(this.binding, this.followed);
  }

  private findRecord(): Values | null | undefined {
    if (this.binding.oContext?._isNowhere(this.binding.sPath)) return null;
    const { owner } = this.find();
    return entities.isEntity(owner) ? owner : undefined;
  }

  /** Tells the other entity from the next one. */
  findRecordKey(): unknown {
    return this.record && `/${entities.addressOf(this.record)}`;
  }

  /** Whether it leads to another entity than when it was last followed. Until then it may have been unknown where it leads. */
  get hasTurned(): boolean {
    return this.record !== undefined && this.record !== this.findRecord();
  }
}
