import Binding from "../../Binding";
import type { ChangedKeys } from "../../Model";
import type { Values } from "../../types";
import type { RequestError } from "../client/records";
import UnansweredReads from "../UnansweredReads";
import type { Journey } from "./model/records";
import type ODataModel from "./ODataModel";

/** The state that `readingBinding` works with. */
export interface ReadingState {
  oModel: ODataModel;
  /** Set until the metadata is there and the binding has reported its first state. */
  bInitial: boolean;
  /** The binding could have started, but for the unsaved entity above it. */
  _bAwaitsParent?: boolean;
}

export interface Reading extends Omit<Binding, "oModel">, ReadingState {
  _refresh(force?: boolean, changedKeys?: ChangedKeys, createdTypes?: ChangedKeys): void;
  _removeGone(removedKeys: ChangedKeys): void;
  _awaitsStart(): boolean;
  initialize(): unknown;
  _readAgain(): void;
  _getGroupId(): string | undefined;
  /** The entities that it shows, and reads again. */
  _getKeys?(): string[];
  /** Of a list: whether its control has yet to ask for them. */
  bRefresh?: boolean;
  _oReads?: { journeys: readonly Journey[] };
  /** Whether something may be missing still, although an answer has come. */
  _mayLackMore?(): boolean;
}

/** Members of the bindings that read from the service: those of contexts, lists and trees. */
const readingBinding = {
  /** They show which entities there are. What each holds is shown by others, below them. */
  _getWatched: (): unknown[] => [readingBinding],

  _isModelReading(this: Reading): boolean {
    return !this.oModel.oMetadata.isLoaded();
  },

  /** Without its "/" the path of an entity set waits for a record that never comes. */
  _findFault(this: Reading): string | undefined {
    const { oMetadata: metadata } = this.oModel;
    const [name] = this.sPath.split(/[(/]/);
    if (this.isResolved() || metadata._getEntitySetByPath(name)?.name !== name) return undefined;
    const types = metadata.oMetadata?.dataServices.schema.flatMap(({ entityType }) => entityType ?? []);
    const canFollow = types?.some((type) => metadata._getNavigationPropertyNames(type).includes(name));
    return canFollow && !this.sPath.includes("(") ? undefined : `There is no "/" before the entity set "${this.sPath}"`;
  },

  isInitial(this: Reading): boolean {
    return this.bInitial;
  },

  /** The binding asks for nothing without the metadata. If these could not be read, a user who asks again gets them. */
  _awaitsStart(this: Reading): boolean {
    if (this.bInitial) this.oModel._requireMetadata();
    return this.bInitial;
  },

  /** The service knows nothing below an entity that it has not seen yet. */
  _isBelowCreated(this: Reading): boolean {
    return this.isRelative() && !!this.oContext?.bCreated;
  },

  /** Whether the binding's path leads to entities of a type that was changed or created. */
  _isOfChangedType(this: Reading, keys?: ChangedKeys, types?: ChangedKeys): boolean {
    const typeAt = (path?: string) => this.oModel.oMetadata._getEntityTypeByPath(path)?.entityType;
    const own = typeAt(this._getResolvedPath());
    return !!own && (!!types?.[own] || Object.keys(keys ?? {}).some((key) => typeAt(key) === own));
  },

  /**
   * Whether a record was changed by way of which the path leads to this one. With another customer, an order's
   * `Customer/Contacts` are others, too.
   */
  _isReachedByWayOf(this: Reading, keys: ChangedKeys = {}): boolean {
    const passed: string[] = [];
    const { store } = this.oModel._oHelpers;
    const [last, ...below] = store.followLinks(this._getResolvedPath() ?? "", passed);
    return [...passed, ...(below.length ? [last] : [])].some((key) => {
      const request = keys[key] as { method?: string } | true | undefined;
      return typeof request === "object" && request.method !== "DELETE";
    });
  },

  /** The group id may stand first. */
  refresh(this: Reading, force?: boolean | string, groupId?: string): void {
    this._awaitsStart();
    this.oModel._readWithin(typeof force === "string" ? force : groupId, () => this._refresh(force === true));
  },

  /** For the event "dataReceived". A read that was given up has not failed. */
  failureInfo: (error?: RequestError): { error: RequestError } | undefined =>
    error && error.statusCode !== 0 ? { error } : undefined,

  /** @param none How the service has said that there is no such record. Apps hear of that by the missing data, and users by a message. */
  fireDataReceived<This extends Reading>(this: This, answer?: Values, none?: RequestError): This {
    const { failedReads, unanswered } = this.oModel._oHelpers;
    const { error } = answer ?? {};
    if (UnansweredReads.isMeant(error)) unanswered.noteBinding(this, error.statusCode ?? 0);
    else if (answer?.data && !this._mayLackMore?.()) unanswered.forget(this);
    Binding.prototype.fireDataReceived.call(this, answer);
    if (none) this._getArrival().failure = none;
    failedReads.note(error ?? none);
    return this;
  },

  /** Before the service's description has come, nothing has been asked for yet. */
  async _whenCome(this: Reading): Promise<void> {
    // Of a failure it tells the binding.
    if (this.bInitial) await this.oModel.oMetadata.pAttempt.catch(() => {});
    await Binding.prototype._whenCome.call(this);
  },

  _readAgain(this: Reading): void {
    if (this.bInitial) this.initialize();
    else this._refresh();
  },

  _getGroupId(this: Reading): string | undefined {
    return this.mParameters?.groupId ?? this.mParameters?.batchGroupId;
  },
};

export default readingBinding;
