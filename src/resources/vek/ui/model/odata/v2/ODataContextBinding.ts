import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ChangeReason from "../../ChangeReason";
import ContextBinding from "../../ContextBinding";
import type { ChangedKeys } from "../../Model";
import type { MaybeContext } from "../../types";
import type { RequestError } from "../client/records";
import UnansweredReads from "../UnansweredReads";
import type { Request } from "./model/records";
import selectAndExpand from "./model/selectAndExpand";
import type ODataModel from "./ODataModel";
import readingBinding, { type ReadingState } from "./readingBinding";

interface ODataContextBinding extends Declared<typeof ODataContextBinding>, ReadingState {
  oModel: ODataModel;
  /** Counts the times that a context was asked for; only the answer to the last time counts. */
  _iAsked: number;
  /** The answer for the present path has not come yet; what is shown is of a former one. */
  _bIsMoving: boolean;
}

/**
 * Points at one entity, which it reads unless the model has all that `select` and `expand` ask for. What the model has read
 * some time ago is shown, and read anew.
 */
const ODataContextBinding = defineClass("vek.ui.model.odata.v2.ODataContextBinding").extends(
  ContextBinding,
  {},
  {
    constructor: function (this: ODataContextBinding, ...given: ConstructorParameters<typeof ContextBinding>) {
      ContextBinding.apply(this, given);
      this.oElementContext = undefined;
      this.bInitial = true;
      this._iAsked = 0;
      this._bIsMoving = false;
    },

    ...readingBinding,

    initialize(): void {
      if (!this.bInitial || !this.oModel._requireMetadata()) return;
      this.bInitial = false;
      follow(this);
    },

    setContext(context: MaybeContext): void {
      if (this._takeContext(context) && !this.bInitial && this.isRelative()) follow(this);
    },

    _getAwaitedContext(): MaybeContext {
      return this._bIsMoving || this.bInitial ? this.oModel.contextOf(this.sPath, this.oContext) : undefined;
    },

    /**
     * By force, the lists of what belongs to the entity are read, too. Some applications refresh a form whenever one of these has
     * come, so only those are that the user hasn't just had read.
     */
    refresh(force?: boolean | string, groupId?: string): void {
      readingBinding.refresh.call(this, force, groupId);
      const { chronicle, listsBelow } = this.oModel._oHelpers;
      const renew = () => listsBelow.renew(new Set(this._getKeys()), this._getLinks(), chronicle.arePast);
      if (force === true) this.oModel._readWithin(groupId, renew);
    },

    _refresh(force?: boolean, changedKeys?: ChangedKeys): void {
      if (this.bInitial || this._isBelowCreated()) return;
      // Reading a deleted entity would only bring the message that there is none.
      if (!force && changedKeys && isRemoved(this, changedKeys)) return;
      const model = this.oModel;
      const entity = model._getObject(this.sPath, this.oContext);
      if (model._isCreatedEntity(entity)) return;
      const isDue =
        force || !changedKeys || (model._getKey(entity) ?? "") in changedKeys || this._isReachedByWayOf(changedKeys);
      if (isDue) ask(this, true, !!force);
    },

    _getKeys(): string[] {
      return this.oElementContext ? [this.oElementContext.getPath().slice(1)] : [];
    },

    /** Those that are read with the entity. */
    _getLinks(): string[] {
      const { expand, select } = this.mParameters ?? {};
      const [expanded, selected] = [expand, select].map(selectAndExpand._splitEntries);
      return selectAndExpand._filterOwnExpand(expanded, selected);
    },

    _removeGone(changedKeys: ChangedKeys): void {
      if (isRemoved(this, changedKeys) && !this.oElementContext?.getObject()) clear(this);
    },
  },
);

/** The values of the keys are the requests that change the entities. */
function isRemoved({ oElementContext: shown }: ODataContextBinding, changedKeys: ChangedKeys): boolean {
  const request = shown && (changedKeys[shown.getPath().slice(1)] as Request | undefined);
  return request?.method === "DELETE";
}

function follow(binding: ODataContextBinding): void {
  const path = binding._getResolvedPath();
  binding._bIsMoving = true;
  if (path && !binding._isBelowCreated()) {
    const model = binding.oModel;
    binding.mParameters = model._oHelpers.selectGaps.widen(path, binding.mParameters);
    const isMissing = model._isReloadNeeded(path, binding.mParameters);
    ask(binding, isMissing, true);
    const entity = model._getObject(path);
    const key = !isMissing && !binding.isRelative() && model._getKey(entity);
    // The service knows nothing yet of one that is still to be created.
    if (!key || model._isCreatedEntity(entity)) return;
    const links = binding._getLinks();
    const { chronicle, listsBelow } = model._oHelpers;
    // A list of what belongs to the entity gets no other context if that was the last one shown, and would keep its rows.
    const areBelow = listsBelow.renew(new Set([key]), links, () => true);
    if (chronicle.isOld(key, links)) ask(binding, true, false);
    else if (areBelow) readAside(binding, path);
  } else {
    clear(binding);
  }
}

/** An order's items are read now, and its total must not be of the time before. Nobody has to wait for it. */
function readAside(binding: ODataContextBinding, path: string): void {
  const model = binding.oModel;
  const receive = (context: MaybeContext, failure?: RequestError) => {
    // The items come once the service can be reached again.
    if (UnansweredReads.isMeant(failure)) model._oHelpers.unanswered.noteBinding(binding, failure?.statusCode ?? 0);
    // So the app hears that there is no such order.
    else if (!context && !failure && binding.hasListeners("change")) binding._readAgain();
  };
  model.createBindingContext(path, undefined, binding.mParameters, receive, true);
}

/** Points at nothing, whatever is still being read. */
function clear(binding: ODataContextBinding): void {
  binding._iAsked++;
  binding._bIsMoving = false;
  if (binding.oElementContext !== null) take(binding, null);
}

function ask(binding: ODataContextBinding, reload: boolean, reportSame: boolean): void {
  const model = binding.oModel;
  const turn = ++binding._iAsked;
  const isRead = reload && binding.isResolved();
  const receive = (context: MaybeContext, failure?: RequestError, none?: RequestError) => {
    const isLatest = turn === binding._iAsked;
    // A refresh that fails takes nothing away.
    if (isLatest && (!failure || binding._bIsMoving)) {
      // Then the entity comes later. Until then its path is enough to take entries for it.
      const isAwaited = UnansweredReads.isMeant(failure);
      const next = isAwaited ? binding._getAwaitedContext() : context;
      if ((!isAwaited && (reportSame || binding._bIsMoving)) || next !== binding.oElementContext) take(binding, next);
      binding._bIsMoving = isAwaited;
    }
    if (!isRead) return;
    if (isLatest) model._oHelpers.selectGaps.note(context);
    // Even for an overtaken read: listeners count requests against answers.
    const data = isLatest ? context?.getObject(binding.mParameters) : undefined;
    model.callAfterUpdate(() => binding.fireDataReceived({ data, ...binding.failureInfo(failure) }, none));
  };
  if (isRead) binding.fireDataRequested();
  model.createBindingContext(binding.sPath, binding.oContext, binding.mParameters, receive, reload);
}

function take(binding: ODataContextBinding, context: MaybeContext): void {
  binding.oElementContext = context;
  binding._fireChange({ reason: ChangeReason.Context });
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataContextBinding": ODataContextBinding;
  }
}

export default ODataContextBinding;
