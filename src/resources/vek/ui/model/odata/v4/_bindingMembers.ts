import EventProvider from "vek/ui/base/EventProvider";
import type Binding from "../../Binding";
import ChangeReason from "../../ChangeReason";
import type { Value, Values } from "../../types";
import ODataHelper from "./_ODataHelper";
import type Context from "./Context";
import entities, { type Place } from "./lib/_entities";
import Helper, { type ODataError } from "./lib/_Helper";
import type ODataContextBinding from "./ODataContextBinding";
import type ODataListBinding from "./ODataListBinding";
import type ODataMetaModel from "./ODataMetaModel";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/** The fields that all bindings of the V4 model have. */
export interface DataBindingFields {
  /** A relative binding without one has its data from its context. */
  oCache?: Value;
  mQueryOptions?: Values;
  sGroupId?: string;
  sUpdateGroupId?: string;
  /** The group of the first read after a refresh. */
  sRefreshGroupId?: string;
  bDestroyed?: boolean;
}

/** Any of them. Not all have the members by which the model tells of news, or asks for rows and contexts. */
export type DataBinding = ODataPropertyBinding & Partial<ODataListBinding & ODataContextBinding>;

/** The members that the V4 bindings share. */
const bindingMembers = {
  /** For all three bindings. @param queryOptions Those of the service that a binding can be given. */
  common(
    shortName: string,
    Base: { readonly prototype: Binding },
    events: string[],
    queryOptions = ODataHelper.aAllowedSystemQueryOptions,
  ) {
    const className = `vek.ui.model.odata.v4.${shortName}`;
    return {
      ...bindingMembers.unsupported(shortName, ["getDistinctValues", "isInitial", "resume", "suspend"], events),

      getGroupId(this: Value): string {
        return this.sGroupId ?? ((this.isRelative() && this.oContext) || this.oModel).getGroupId();
      },

      getUpdateGroupId(this: Value): string {
        return this.sUpdateGroupId ?? ((this.isRelative() && this.oContext) || this.oModel).getUpdateGroupId();
      },

      toString(this: Value): string {
        return `${className}: ${this.isRelative() ? `${this.oContext}|` : ""}${this.sPath}`;
      },

      /** @returns Those that are meant for the binding. */
      _takeParameters(this: Value, parameters?: Values, ...furtherAllowed: string[]): Values {
        const own = ODataHelper.buildBindingParameters(parameters, ["$$groupId", "$$updateGroupId", ...furtherAllowed]);
        this.sGroupId = own.$$groupId;
        this.sUpdateGroupId = own.$$updateGroupId;
        // Otherwise the data come with those above.
        if (!this.isRelative() || parameters || this.oOperation)
          this.mQueryOptions = ODataHelper.buildQueryOptions(this.oModel.mUriParameters, parameters, queryOptions);
        return own;
      },

      /** For a read from the binding's own cache. */
      _beginRead(this: Value) {
        const binding: DataBinding = this;
        const arrival = binding._getArrival();
        const turn = arrival.begin();
        const groupId: string = binding.sRefreshGroupId ?? binding.getGroupId();
        const read = {
          groupId,
          isRequested: false,
          /** For the cache, which calls it if it asks the service. */
          onRequested(): void {
            // It may take several requests, and is received once.
            if (read.isRequested) return;
            read.isRequested = true;
            binding.oModel.addedRequestToGroup(groupId, () => binding.fireEvent("dataRequested"));
          },
          /** Fires "dataReceived" if the service was asked. @param error Is reported, unless nobody wants the read any more. */
          end(error?: ODataError, logMessage = ""): void {
            const failure = error && !error.canceled ? { error } : undefined;
            const isLatest = arrival.end(read.isRequested ? (failure ?? {}) : undefined, turn);
            if (!read.isRequested) return;
            const { _oUnanswered: unanswered } = binding.oModel;
            if (failure) {
              unanswered.noteBinding(binding as Value, Helper.firstOf(failure.error).status);
              binding.oModel.reportError(logMessage, className, failure.error);
            }
            // An answer that nobody wants any more says nothing of the read that has taken its place.
            if (!error && isLatest) unanswered.forget(binding);
            if (!error) binding.oModel._oFailures.noteRead();
            binding.fireEvent("dataReceived", failure);
          },
        };
        binding.sRefreshGroupId = undefined;
        return read;
      },

      refresh(this: Value, groupId?: Value): void {
        if (this.isRelative()) throw new Error("Refresh on this binding is not supported");
        ODataHelper.checkGroupId(groupId);
        // Who wants to see what the service has gives up what that has turned down.
        for (const place of this._listPlaces?.() ?? []) this.oModel.oRequestor.changes.noteRefresh(place);
        this._readAgain(groupId);
      },

      _readAgain(this: Value, groupId?: string): void {
        this.oModel.oMetaModel._retry();
        this.refreshInternal(groupId);
      },

      /** Why the record of a relative binding, once it is there, has nothing at the binding's path. */
      _findUnread(this: Value): string | undefined {
        const { oContext: context, sPath: path } = this;
        const metaModel: ODataMetaModel = this.oModel.oMetaModel;
        const entity: Values | undefined = this.isRelative() && context?._getRecord();
        if (!context || !entity) return undefined;
        const type = metaModel.getObject(`${metaModel.getMetaContext(context.getPath()).getPath()}/@vekui.name`);
        if (!metaModel._findProperty(context.getPath(path)).property) return `There is no "${path}" of "${type}"`;
        const isAsked = entity[path.split("/")[0]] !== undefined;
        return isAsked ? undefined : `No "$expand" or "$select" asks for "${path}" of "${type}"`;
      },

      /** Leaves the model; once, however often the binding is destroyed. */
      destroy(this: Value): void {
        entities.leave(this);
        if (!this.bDestroyed) this.oModel.bindingDestroyed(this);
        this.bDestroyed = true;
        Base.prototype.destroy.call(this);
      },
    };
  },

  /** For the bindings that hand out contexts, and so hold or pass on the data of other bindings. */
  parent: {
    initialize(this: Value): void {
      if (this.isResolved()) this._fireChange({ reason: ChangeReason.Change });
    },

    hasPendingChanges(this: Value): boolean {
      const { changes } = this.oModel.oRequestor;
      return changes.isPending() && this._listPlaces().some((place: Place) => changes.isPending(place));
    },

    resetChanges(this: Value): void {
      for (const place of this._listPlaces()) this.oModel._resetPlace(place);
    },

    /** The data that the binding shows by now, and those that the bindings below it have read by themselves. */
    _listPlaces(this: Value): Place[] {
      const above = this.isRelative() && this.oContext?._scopeOf(this.sPath);
      const below = this.oModel.getDependentBindings(this) as Value[];
      const shown: (Context | null)[] = this._oRows?.listContexts() ?? [this.oElementContext];
      const data = shown.flatMap((context) => context?._oCache?.root ?? context?._oEntity ?? []);
      return [
        { owner: data, path: "", expand: this.mQueryOptions?.$expand },
        ...(above ? [above] : []),
        ...below.flatMap((each) => each._listPlaces?.() ?? []),
      ];
    },

    _refreshDependents(this: Value, groupId?: string): void {
      // The service has nothing more below what has been deleted.
      for (const dependent of this.oModel.getDependentBindings(this) as DataBinding[])
        if (!dependent.oContext?._isDeleted) dependent.refreshInternal?.(groupId);
    },
  },

  /** Members that only say that the V4 classes do not offer them. @param events All that there are. */
  unsupported(shortName: string, names: string[], events: string[]): object {
    const refuse = (name: string) => () => {
      throw new Error(`Unsupported operation: v4.${shortName}#${name}`);
    };
    return {
      ...Object.fromEntries(names.map((name) => [name, refuse(name)])),
      attachEvent(this: EventProvider, id: string, ...args: [Value, Value]): EventProvider {
        if (!events.includes(id)) throw new Error(`Unsupported event '${id}': v4.${shortName}#attachEvent`);
        return EventProvider.prototype.attachEvent.call(this, id, ...args);
      },
    };
  },

  checkPath(path: string | undefined): void {
    if (!path || path.endsWith("/")) throw new Error(`Invalid path: ${path}`);
  },
};

export default bindingMembers;
