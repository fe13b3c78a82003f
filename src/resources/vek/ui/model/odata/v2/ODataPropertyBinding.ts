import defineClass, { type Declared } from "vek/ui/base/defineClass";
import shownRecords from "vek/ui/base/shownRecords";
import unfinished from "vek/ui/base/unfinished";
import type Message from "vek/ui/core/message/Message";
import script from "vek.util.script";
import ClientPropertyBinding from "../../ClientPropertyBinding";
import findStrayPath from "../../findStrayPath";
import type { MaybeContext, Value } from "../../types";
import UnseenValue from "../UnseenValue";
import findPathFault from "./model/findPathFault";
import toServiceNumber from "./model/toServiceNumber";
import type ODataModel from "./ODataModel";

interface ODataPropertyBinding extends Declared<typeof ODataPropertyBinding> {
  oModel: ODataModel;
  /** Where the path may lead to other entities: the address of the value that was reported last, as `placeOf` gives it. */
  _sPlace?: string | null;
}

/** Shows a value of the model's store. It reads nothing itself: a list or context binding above it does. */
const ODataPropertyBinding = defineClass("vek.ui.model.odata.v2.ODataPropertyBinding").extends(
  ClientPropertyBinding,
  {},
  {
    constructor: function (this: ODataPropertyBinding, ...given: ConstructorParameters<typeof ClientPropertyBinding>) {
      ClientPropertyBinding.apply(this, given);
      if (isFar(this)) this._sPlace = findPlace(this);
      noteGap(this);
    },

    setContext(context: MaybeContext): void {
      if (context !== this.oContext) this.oModel._oBindings.regroup(this);
      ClientPropertyBinding.prototype.setContext.call(this, context);
      noteGap(this);
    },

    /** The keys of the entities on the way to the value. */
    _getWatched(): unknown[] {
      const path = this._getResolvedPath();
      const passed: string[] = [];
      return path ? [this.oModel._oHelpers.store.followLinks(path, passed)[0], ...passed] : [];
    },

    /** The store's entities and lists change in place, so comparing them with themselves would show nothing. */
    _getValue(): Value {
      return script.deepCopy(ClientPropertyBinding.prototype._getValue.call(this));
    },

    checkUpdate(force?: boolean): void {
      const place = findPlace(this);
      const isElsewhere = this._sPlace !== undefined && place !== this._sPlace;
      // Half-typed text is meant for the former entity.
      if (isElsewhere) unfinished.leaveValue(this);
      if (place !== this._sPlace) this.oModel._oBindings.regroup(this);
      this._sPlace = place;
      ClientPropertyBinding.prototype.checkUpdate.call(this, force || isElsewhere);
      this.checkDataState();
    },

    _findMark(): Message | undefined {
      const { changes, refusedEntries } = this.oModel._oHelpers;
      const path = this._getResolvedPath() ?? "";
      const { found, group } = changes.editAt(path) ?? {};
      // What leaves by itself replaces nothing unseen.
      const unseen = UnseenValue.markFor(this, group === undefined ? undefined : (found as UnseenValue | undefined));
      return refusedEntries.reasonAt(path) ?? unseen;
    },

    /** While the path leads to nobody, or it is not known where, its beginning stands for that. */
    _getRecordKey(): unknown {
      if (isEarly(this)) return shownRecords.AWAITED;
      if (!isFar(this) || this._sPlace === null) return ClientPropertyBinding.prototype._getRecordKey.call(this);
      return this._sPlace === undefined ? this.oContext : this._sPlace?.split("/")[1];
    },

    setValue(given: Value): boolean {
      const { _oShower: shower, _sPlace: place } = this;
      const { changes } = this.oModel._oHelpers;
      const address = place ?? this._getResolvedPath() ?? "";
      const begunWith = this._oVersion ?? this._getVersion();
      const value = this.oType ? given : toServiceNumber(this.oModel, address, given);
      const isHere = place === undefined || place === findPlace(this);
      // What was turned down leaves again although it is the same.
      const isRepeated = isHere && this._isTurnedDown() && script.equal(value, this.getValue());
      const take = () =>
        isHere && !isRepeated
          ? ClientPropertyBinding.prototype.setValue.call(this, value)
          : place !== null && this.oModel.setProperty(address, value, undefined, true);
      return changes.takeEntry(address, take, begunWith, UnseenValue.fieldOf(this, shower));
    },

    _getVersion(): readonly Value[] {
      const address = this._sPlace ?? this._getResolvedPath();
      return address && !isEarly(this) ? this.oModel._oHelpers.changes.knownAt(address) : [];
    },

    _isUnread(): boolean {
      return isEarly(this) || this.getValue() === undefined;
    },

    _isModelReading(): boolean {
      return !this.oModel.oMetadata.isLoaded() || this.oModel.aPendingRequestHandles.length > 0;
    },

    _findFault(): string | undefined {
      const path = this._getResolvedPath();
      return path && (findPathFault(this.oModel, path) ?? findStrayPath(this));
    },

    _isUnconfirmed(): boolean {
      return !script.equal(this.oModel.getOriginalProperty(this.sPath, this.oContext), this.getValue());
    },

    _isTurnedDown(): boolean {
      const { groups, refusedEntries, store } = this.oModel._oHelpers;
      const path = this._getResolvedPath() ?? "";
      return !!refusedEntries.reasonAt(path) && groups.waitingOf(store.followLinks(path)[0]) === undefined;
    },
  },
);

/** Some applications bind their forms only once the service has described itself, and users don't wait for that. */
const isEarly = (binding: ODataPropertyBinding) =>
  binding.isRelative() && !binding.oContext && !binding.oModel.oMetadata.isLoaded();

const isFar = (binding: ODataPropertyBinding) => binding.isRelative() && binding.sPath.includes("/");

function noteGap({ oModel: model, oContext: context, oValue: value }: ODataPropertyBinding): void {
  if (value === undefined && context) model._oHelpers.selectGaps.note(context);
}

function findPlace(binding: ODataPropertyBinding): string | null | undefined {
  const path = isFar(binding) ? binding._getResolvedPath() : undefined;
  return path && binding.oModel._oHelpers.store.placeOf(path);
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataPropertyBinding": ODataPropertyBinding;
  }
}

export default ODataPropertyBinding;
