import type { Value } from "../../types";
import type Context from "./Context";
import type { Reach } from "./Context";
import entities, { type Place } from "./lib/_entities";
import SyncPromise from "./lib/_SyncPromise";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/** The way to a binding's value. It may lead to another entity than the context's, and in time to the next one. */
export default class WayToValue {
  /** That other entity, and the path from there. Nothing while it is not known where the way leads. */
  private found?: Reach;

  constructor(private readonly binding: ODataPropertyBinding) {}

  /** Whether the value may be another entity's than the context's. */
  get isFar(): boolean {
    return this.binding.isRelative() && this.binding.sPath.includes("/");
  }

  get isNowhere(): boolean {
    return !!this.found?.isNowhere;
  }

  get end(): Reach {
    const { oContext: context, sPath: path } = this.binding;
    return this.found ?? { context: context as Context, path };
  }

  /** Whether there is a record, or may be one, that an entry could be for. */
  get hasRecord(): boolean {
    const { context, isNowhere } = this.end;
    const place = context._placeOf();
    return !isNowhere && context._oEntity !== null && !(place && entities.valueAt(place) === null);
  }

  get place(): Place | undefined {
    const { context, path } = this.end;
    return this.binding.oCache?.place ?? context?._placeOf(path);
  }

  /** Whether the record has yet to come. */
  get isUnread(): boolean {
    const place = this.binding.oContext && this.place;
    return !!place && entities.valueAt(place) === undefined;
  }

  /** What is there, or has been entered over it. */
  get value(): Value {
    return this.withEdit(entities.valueAt(this.place as Place));
  }

  withEdit(value: Value): Value {
    return this.binding.oModel.oRequestor.changes.over(this.place, value);
  }

  /** Gives what is fetched once the metadata, too, can tell where it belongs. */
  whenKnown(fetched: SyncPromise): SyncPromise {
    if (!this.isFar) return fetched;
    const described = this.binding.oModel.oMetaModel.fetchEntityContainer().catch(() => undefined);
    return SyncPromise.all([fetched, described]).then(([value]) => value);
  }

  /** Has the binding hear of the value where it lies now. True if that is another place than before. */
  follow(): boolean {
    const { binding } = this;
    if (this.isFar) this.found = binding.oContext?._reach(binding.sPath);
    const { place } = this;
    return !!place && entities.follow(binding, place);
  }

  /** Tells the other entity from the next one. Nothing while the context stands for it. */
  findRecordKey(): unknown {
    const { binding, found } = this;
    if (!this.isFar || this.isNowhere) return undefined;
    return found ? binding.oModel.keyOf(found.context) : binding.oContext;
  }

  /** Whether it leads to another entity than when it was last followed. Until then it may have been unknown where it leads. */
  get hasTurned(): boolean {
    const { oContext: context, sPath: path } = this.binding;
    const wasKnown = this.isNowhere || (this.found && this.found.context !== context);
    return this.isFar && !!wasKnown && context?._reach(path).context !== this.found?.context;
  }
}
