/*
 * Hands a control a window of contexts and reads from the service what that window lacks. The keys
 * are kept in `_oRows`, where a former order can stay on show while a new one is read; the
 * requests are kept in `_oReads`. After a refresh or change event `getContexts` is expected to be
 * called, and that call decides whether something must be loaded. `checkUpdate` compares what was
 * handed out with what the model holds now, while `_refresh` gives the rows up and starts again.
 * Keys that came expanded in the parent entity are used without a request.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import forwardsTo from "vek/ui/base/forwardsTo";
import script from "vek.util.script";
import ChangeReason from "../../ChangeReason";
import type Context from "../../Context";
import ListBinding, { type Contexts, type Rows } from "../../ListBinding";
import type { ChangedKeys } from "../../Model";
import type { MaybeContext, Value, Values } from "../../types";
import CountMode from "../CountMode";
import type { Handle } from "../client/records";
import type { EntityType } from "../metadata/schema";
import OperationMode from "../OperationMode";
import arranging from "./list/arranging";
import ListReads from "./list/ListReads";
import missingSection, { type Section } from "./list/missingSection";
import Orders, { type Order } from "./list/Orders";
import receiving from "./list/receiving";
import type ODataModel from "./ODataModel";
import readingBinding, { type ReadingState } from "./readingBinding";

interface ODataListBinding extends Declared<typeof ODataListBinding>, ReadingState, Order {
  oModel: ODataModel;
  /** What the model held for the path when it was looked at last. */
  aExpandRefs?: Value;
  oEntityType?: EntityType;

  sCountMode: CountMode;
  sOperationMode: OperationMode;
  /**
   * In the operation mode `Auto`, `getContexts` reads at least this many entries ahead.
   */
  iThreshold: number;
  sGroupId?: string;
  bFaultTolerant: boolean;
  _oRows: Orders;
  sCustomParams: string;

  _oReads: ListReads;
  readonly bPendingRequest: boolean;
  readonly mRequestHandles: Record<string, Handle>;
  readonly oCountHandle?: Handle;
  readonly sRangeParams?: string;
  readonly iStartIndex: number;

  /** The next check reports a change, for this reason. */
  bNeedsUpdate: boolean;
  sChangeReason?: ChangeReason;
  /** A refresh was fired, and no window was asked for since. */
  bRefresh: boolean;
  /** `resume` owes a refresh. */
  bPendingRefresh: boolean;
  /** The window asked for last, as it was given. */
  iLastStartIndex?: number;
  iLastLength?: number;
  iLastThreshold?: number;
}

/**
 * Passes a call on to the named method of `_oReads`.
 */
const toReads = forwardsTo<ListReads>("_oReads");

/** Hands out a window of an entity set or of a navigation property, and reads what it lacks for that. */
const ODataListBinding = defineClass("vek.ui.model.odata.v2.ODataListBinding").extends(
  ListBinding,
  { publicMethods: ["getLength"] },
  {
    constructor: function (this: ODataListBinding, ...given: ConstructorParameters<typeof ListBinding>) {
      const [model, path, context, sorters, filters, parameters] = given;
      this._oRows = new Orders();
      ListBinding.call(this, model, path, context, sorters, filters && [filters].flat(), parameters);
      this.bUseExtendedChangeDetection = this.bInitial = this.bPendingRefresh = true;
      this.bNeedsUpdate = this.bRefresh = false;
      // From here on the order counts: `resetData` looks at the count and operation modes, and
      // `takeFromParent` fills in keys that `resetData` would throw away again.
      this._oReads = new ListReads(this);
      this.sCountMode = parameters?.countMode ?? this.oModel.sDefaultCountMode;
      this.sOperationMode = parameters?.operationMode ?? this.oModel.sDefaultOperationMode;
      this.sGroupId = this._getGroupId();
      this.iThreshold = parameters?.threshold ?? 0;
      this.bFaultTolerant = !!parameters?.faultTolerant;
      this.sCustomParams = this.oModel.createCustomParams(parameters);
      this.resetData();
      takeFromParent(this);
    },

    ...readingBinding,
    ...receiving,
    ...arranging,

    loadData: toReads("load"),
    _getLength: toReads("count"),
    abortPendingRequest: toReads("abort"),

    // Can be called repeatedly: until the metadata is there and the parent exists on the service,
    // it leaves `bInitial` set. A suspended binding becomes initialized without an event;
    // `bPendingRefresh`, set in the constructor, then makes `resume` read.
    initialize(): ODataListBinding {
      if (!this.bInitial || !this.oModel._requireMetadata()) return this;
      this._bAwaitsParent = this._isBelowCreated();
      if (this._bAwaitsParent) return this;
      this.bInitial = false;
      this._initSortersFilters();
      if (this.bSuspended) return this;
      if (this.bDataAvailable) this._fireChange({ reason: ChangeReason.Change });
      else this._fireRefresh({ reason: ChangeReason.Refresh });
      return this;
    },

    /** @param threshold How many entries on either side of the window are read ahead. */
    getContexts(givenStart?: number, givenLength?: number, threshold?: number): Contexts {
      if (this.bInitial) return awaitsDescription(this) ? Object.assign([], { dataRequested: true }) : [];
      // Where all entries may be held at once and the count is a request of its own, the count
      // decides how to go on, so no entries are read before it is there.
      const awaitsCount = !this.bLengthFinal && this._mayHoldAll() && this._oReads.countsApart;
      if (!this.bLengthFinal && !this.bLengthRequested && !this.bPendingRequest) {
        this._getLength();
        this.bLengthRequested = true;
      }
      if (awaitsCount) return this.oCountHandle ? Object.assign([], { dataRequested: true }) : [];

      // After a failure, only who wants others has them read: a deleted one alone must not take the former ones away.
      const isSpared = this._oRows.isFormer && givenStart === this.iLastStartIndex && givenLength === this.iLastLength;
      // Must stay below the comparison above, which needs the window of the previous call.
      Object.assign(this, { iLastStartIndex: givenStart, iLastLength: givenLength, iLastThreshold: threshold });
      const start = givenStart || 0;
      const length = givenLength || defaultLength(this);
      const contexts = this._getContexts(start, length);
      // With a `threshold` of 20 and an `iThreshold` of 100, 100 entries are read ahead in the
      // mode `Auto` and 20 in the others.
      const ahead = Math.max(threshold || 0, this.sOperationMode === OperationMode.Auto ? this.iThreshold : 0);
      const section = this.bClientOperation ? undefined : this.calculateSection(start, length, ahead, contexts);
      // A list known to be empty lacks nothing, so `needsRead` would keep a refresh of it from
      // reaching `loadData`.
      const simulate = this.bRefresh && this.bLengthFinal && this.iLength === 0;
      if (!isSpared && this.isResolved() && (simulate || needsRead(this, start, length, contexts.length, section))) {
        if (this._oRows.isFormer) {
          // The contexts gathered above are of the former rows. Everything is emptied and the same
          // window asked for again, so that the read is worked out from the new, empty order.
          this._startAnew();
          return this.getContexts(givenStart, givenLength, threshold);
        }
        this.loadData(section?.startIndex, section?.length, simulate);
        contexts.dataRequested = true;
      } else if (isReadingAnew(this)) contexts.dataRequested = true;

      if (this.bRefresh) this.bRefresh = false;
      else this._trackChanges(contexts, start, length);
      return contexts;
    },

    /** What must be read for a window of which some contexts are held. */
    calculateSection(start: number, length: number, threshold: number, held: Context[]): Section {
      // As long as the end is not known, `iLength` is only what is known so far and must not limit
      // the section.
      const end = this.bLengthFinal ? this.iLength : undefined;
      return missingSection(this.aKeys, { startIndex: start, length }, threshold, held.length, end);
    },

    /** The window up to its first entry that is not loaded. */
    _getContexts(givenStart?: number, length?: number): Contexts {
      const start = givenStart || 0;
      const end = start + (length || defaultLength(this));
      const contexts = [];
      // `aKeys` may have holes. With keys at 0, 1 and 3, a window of four from 0 gives two
      // contexts, and `getContexts` takes that number as what is held.
      for (let i = start; i < end && this.aKeys[i]; i++) contexts.push(this.oModel.getContext(`/${this.aKeys[i]}`));
      return contexts;
    },

    getCurrentContexts(): Context[] {
      return this.aLastContexts ?? [];
    },

    getEntryKey: (context: Context): Value => context.getPath(),

    // As a string, the state of an entry can be compared with a former one by `!==`.
    getEntryData(context: Context): string {
      return JSON.stringify(context.getObject(this.mParameters));
    },

    getLength(): number {
      return lengthOf(this, this);
    },

    // While a new order is being read, `aKeys` is already empty; the control still has the rows in
    // `shown`.
    _getKeys(): string[] {
      return this._oRows.shown.aKeys;
    },

    _getRows(): Rows {
      return this._oRows;
    },

    _shownAt(index: number): Context | undefined {
      const key = this._oRows.shown.aKeys[index];
      return key ? this.oModel.getContext(`/${key}`) : undefined;
    },

    /** A service may have counted them before the first one comes. */
    _countShown(): number {
      const { shown } = this._oRows;
      return shown.aKeys.length || !this._oArrival?.isOpen ? lengthOf(this, shown) : 0;
    },

    _isShownCounted(): boolean {
      return this._oRows.shown.bLengthFinal;
    },

    _listShownPlaces(): number[] {
      // `Object.keys` passes over holes, so keys at 0, 1 and 20 give exactly these three places.
      return Object.keys(this._oRows.shown.aKeys).map(Number);
    },

    isLengthFinal(): boolean {
      return this.bLengthFinal;
    },

    getDownloadUrl(format?: string): string | undefined {
      const path = this._getResolvedPath();
      // Takes the present sorting and filters but no window, so the address covers the whole list.
      // Without a resolvable path there is none.
      const options = [format && `$format=${encodeURIComponent(format)}`, this.sSortParams, this.sFilterParams];
      return path && this.oModel._createRequestUrl(path, null, [...options, this.sCustomParams]);
    },

    // While paused, an unforced check leaves `bNeedsUpdate` and the reason for a later one. Even a
    // forced check reports nothing merely for being forced while the list is read anew.
    checkUpdate(force?: boolean, changedKeys?: ChangedKeys): void {
      if (this._isPaused() && !force) return;
      this.bIgnoreSuspend = false;
      // Has to be read first: `hasChanged` may start a refresh, and `resetData` then deletes the
      // reason.
      const reason = this.sChangeReason ?? ChangeReason.Change;
      const isChanged = (force && !isReadingAnew(this)) || this.bNeedsUpdate || hasChanged(this, changedKeys);
      // The reason of a sort or filter must outlast the checks that come before its answer.
      if (isChanged || !this.bPendingRequest) this.sChangeReason = undefined;
      // Cleared before the event, so that an update which a listener causes is kept for the next
      // check.
      this.bNeedsUpdate = false;
      if (isChanged) this._fireChange({ reason });
    },

    // Without `changedKeys` and `createdTypes` it is due in any case. Otherwise one of the changes
    // must concern a held entity, the way to the list, or the type of its entries.
    _refresh(force?: boolean, changedKeys?: ChangedKeys, createdTypes?: ChangedKeys): void {
      if (this._isBelowCreated()) return;
      const isDue =
        force ||
        (!changedKeys && !createdTypes) ||
        (changedKeys && holdsAny(this, changedKeys)) ||
        this._isReachedByWayOf(changedKeys) ||
        // Which keys a read will bring is not known yet.
        this._isOfChangedType(
          this.bPendingRequest || this.oCountHandle ? changedKeys : missedDeletions(this, changedKeys),
          createdTypes,
        );
      if (this._isPaused() && !force) {
        // An earlier debt stays, even if this change doesn't concern the list.
        this.bPendingRefresh ||= !!isDue;
        return;
      }
      this.bPendingRefresh = false;
      if (!isDue) return;
      // What an answer has just brought is outdated before it was shown.
      this.bNeedsUpdate = false;
      // A read still pending would make `needsRead` refuse the one that the refresh event is to
      // bring about.
      this.abortPendingRequest(true);
      this._startAnew();
      this._fireRefresh({ reason: ChangeReason.Refresh });
    },

    _startAnew(): void {
      // Comes before `resetData`, so that the former rows are set aside and not emptied: they are
      // still shown, and are kept if the read fails.
      this._oRows.begin();
      this.resetData();
      this._removeGone();
      this._initSortersFilters();
    },

    _fireRefresh(parameters?: Values): void {
      if (!this.isResolved()) return;
      // Set before the event, because a listener may call `getContexts` at once, which reads the
      // flag and clears it.
      this.bRefresh = true;
      ListBinding.prototype._fireRefresh.call(this, parameters);
    },

    resetData(): void {
      this._oReads?.forgetWays();
      this.aKeys = [];
      this.aAllKeys = this.sChangeReason = undefined;
      this.iLength = 0;
      this.bLengthFinal = this.bDataAvailable = this.bLengthRequested = false;
      // Undoes what `_takeExpandedKeys` has set: without the parent's keys, the operation mode
      // decides again.
      this.bClientOperation = this.sOperationMode === OperationMode.Client;
      this.bThresholdRejected = this.sCountMode === CountMode.None;
    },

    /** Serves the keys that came expanded in the parent entity; false if the binding must read for itself. */
    _takeExpandedKeys(keys: string[]): boolean {
      // All keys are at hand, so `getContexts` works out no section to read.
      this.bClientOperation = true;
      this._takeAllKeys(keys);
      return true;
    },

    setContext(context: MaybeContext): void {
      if (!this._takeContext(context) || !this.isRelative()) return;
      if (this.bInitial) {
        // Nobody has been given rows yet, so the change of context needs no event here.
        this.resetData();
        takeFromParent(this);
        if (this._bAwaitsParent) this.initialize();
        return;
      }
      // What was deleted while all was read anew is still on show.
      const heldData = this._oRows.shown.iLength > 0 || this.getCurrentContexts().length > 0;
      this.abortPendingRequest(true);
      if (!this.isResolved() || this._isBelowCreated()) {
        // Without a path, or below an entity that the service doesn't know yet, there is nothing
        // to read. An event is fired only if rows have to disappear.
        this._takeAllKeys([]);
        if (heldData) this._fireChange({ reason: ChangeReason.Context });
        return;
      }
      this._initSortersFilters();
      if (takeFromParent(this)) {
        this._fireChange({ reason: ChangeReason.Context });
      } else {
        this._readOthers();
      }
    },

    /** If that fails, these entries don't come back: they answer another question. */
    _readOthers(): void {
      // Not left to `_refresh`, which only notes a debt while the binding is paused; the entries
      // of the former context would then stay.
      this.resetData();
      this._forgetFormer();
      this._refresh();
    },

    _forgetFormer(): void {
      this._oRows.turn();
    },

    resume(): void {
      // The flags are cleared first, since a paused binding would only put the refresh off again.
      this.bIgnoreSuspend = this.bSuspended = false;
      if (this.bPendingRefresh) this._refresh();
      else this.checkUpdate();
    },

    destroy(): void {
      ListBinding.prototype.destroy.call(this);
      this.abortPendingRequest(true);
    },
  },
);

/** Before the metadata has come, nothing has been asked for yet. */
function awaitsDescription(binding: ODataListBinding): boolean {
  // Metadata that failed to load ends the wait, and `getContexts` no longer claims that data is on
  // its way.
  const { oMetadata: metadata } = binding.oModel;
  return binding.isResolved() && !binding._isBelowCreated() && !metadata.isLoaded() && !metadata.isFailed();
}

/** While the end is not known, one page more than was read. */
function lengthOf({ iLastLength, iLastThreshold }: ODataListBinding, { bLengthFinal, iLength }: Order): number {
  // With 20 entries read and a last window of 20 without threshold, this gives 40, so a control
  // can scroll on. A last threshold of 100 would give 120. An `iLength` of 0 stays 0.
  return bLengthFinal || iLength === 0 ? iLength : iLength + (iLastThreshold || iLastLength || 10);
}

function defaultLength({ oModel, bLengthFinal, iLength }: ODataListBinding): number {
  // With a size limit of 100, a list known to have 30 entries gives 30, and one whose end is
  // unknown gives 100.
  return bLengthFinal ? Math.min(oModel.iSizeLimit, iLength) : oModel.iSizeLimit;
}

function needsRead(binding: ODataListBinding, start: number, length: number, held: number, section?: Section): boolean {
  if (binding.bPendingRequest) return false;
  if (!section) return !binding.aAllKeys;
  // Of 25 entries, a window of 10 from 20 can hold only 5. These 5 reach the end, so the window
  // doesn't count as incomplete.
  const reachesEnd = binding.bLengthFinal && held >= binding.iLength - start;
  // A full window is read ahead for only if the section is longer than the window: for a window of
  // 20, a section of 15 waits and one of 100 is read.
  return section.length > 0 && ((held < length && !reachesEnd) || length < section.length);
}

function takeFromParent(binding: ODataListBinding): boolean {
  const held = findExpanded(binding);
  // An empty array counts as held, too: the parent has told that there are no entries, and nothing
  // is read.
  return !!held && binding._takeExpandedKeys(held);
}

/** The keys that have come expanded in the parent entity, if those are all. */
function findExpanded(binding: ODataListBinding): string[] | undefined {
  const { sPath: path, oContext: context } = binding;
  const held = binding.isResolved() ? binding.oModel._getObject(path, context) : undefined;
  // Noted even if the keys turn out not to be all; `hasChanged` therefore saves the former value
  // before it calls this.
  binding.aExpandRefs = held;
  const { store } = binding.oModel._oHelpers;
  const isWhole =
    held === null || (Array.isArray(held) && !store.isOutdated(held, binding._getEntityType()?.entityType));
  // `null` means that nothing is related, which is a complete answer. `undefined` means not
  // loaded, and the binding must read.
  return isWhole ? (held ?? []) : undefined;
}

function holdsAny(binding: ODataListBinding, keys: ChangedKeys): boolean {
  return binding.aKeys.some((key) => key in keys);
}

/** Of entities that may have stood where nothing has been read. Those behind them have moved up. */
function missedDeletions({ aKeys, iLength }: ODataListBinding, changedKeys: ChangedKeys = {}): ChangedKeys | undefined {
  // With 50 of 50 entries loaded, a deletion can't have gone unseen, so none is returned. With 20
  // of 50 loaded, it may have been among the other 30.
  if (aKeys.filter(Boolean).length >= iLength) return undefined;
  const isDeletion = (request: unknown) => (request as { method?: string }).method === "DELETE";
  return Object.fromEntries(Object.entries(changedKeys).filter(([, request]) => isDeletion(request)));
}

/** Until the answer comes the binding has nothing to report, and the control keeps its rows. */
function isReadingAnew(binding: ODataListBinding): boolean {
  return !binding.aKeys.length && (binding.bPendingRequest || (!!binding.oCountHandle && binding._mayHoldAll()));
}

function hasChanged(binding: ODataListBinding, changedKeys?: ChangedKeys): boolean {
  const { aExpandRefs: before, iLength: lengthBefore } = binding;
  const expanded = findExpanded(binding);
  const held = binding.aExpandRefs;
  // After `[A, B, C]`, a held `[A, B]` is still its beginning and passes; `[A, C]` or `[A, B, C,
  // D]` does not, and the list is read again.
  if (!expanded && Array.isArray(held) && before && !script.equal(held, before.slice(0, held.length))) {
    // Only the service knows what else has changed.
    binding._refresh();
    return false;
  }
  const isNewList = expanded && !script.equal(held, before);
  // A new list that was taken skips the checks below: it can differ although none of its entities
  // is among `changedKeys`.
  if (!(isNewList && binding._takeExpandedKeys(expanded))) {
    if (isReadingAnew(binding)) return false;
    if (changedKeys && !holdsAny(binding, changedKeys)) return false;
  }
  const shown = binding.aLastContextData;
  // The length may have changed just above, when the parent's keys were taken.
  if (!shown || binding.iLength !== lengthBefore) return true;
  const contexts = binding._getContexts(binding.iLastStartIndex, binding.iLastLength);
  return contexts.length !== shown.length || contexts.some((each, i) => binding.getContextData(each) !== shown[i]);
}

Object.defineProperties(ODataListBinding.prototype, Orders.members);
// Views of `_oReads` without a state of their own. They can't be used before the constructor has
// created it.
defineGetters<ODataListBinding>(ODataListBinding.prototype, {
  bPendingRequest: (binding) => binding._oReads.isPending,
  mRequestHandles: (binding) => binding._oReads.handles,
  oCountHandle: (binding) => binding._oReads.countHandle,
  sRangeParams: (binding) => binding._oReads.rangeParams,
  iStartIndex: (binding) => binding._oReads.range?.start ?? 0,
});

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataListBinding": ODataListBinding;
  }
}

export default ODataListBinding;
