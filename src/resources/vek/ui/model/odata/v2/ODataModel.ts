import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import type { VekEvent } from "vek/ui/base/Event";
import isolate from "vek/ui/util/isolate";
import log from "vek.util.log";
import script from "vek.util.script";
import ChangeReason from "../../ChangeReason";
import Context from "../../Context";
import eventAccessors from "../../eventAccessors";
import Model, { type ChangedKeys } from "../../Model";
import makes from "../../makes";
import type { MaybeContext, Value, Values } from "../../types";
import headerOf from "../client/headerOf";
import type { HeaderMap } from "../client/records";
import ODataMessageParser from "../ODataMessageParser";
import ODataUtils from "../ODataUtils";
import UnansweredReads from "../UnansweredReads";
import createChangeRequest from "./model/createChangeRequest";
import EntityStore from "./model/EntityStore";
import forwards, { type ForwardedFields } from "./model/forwards";
import Helpers from "./model/Helpers";
import nameRecord from "./model/nameRecord";
import readSettings from "./model/readSettings";
import type { ChangeGroup, Entity, Journey, ModelParameters, Place, Request, ServiceData } from "./model/records";
import requestEvents from "./model/requestEvents";
import selectAndExpand from "./model/selectAndExpand";
import ODataContextBinding from "./ODataContextBinding";
import ODataListBinding from "./ODataListBinding";
import ODataPropertyBinding from "./ODataPropertyBinding";
import ODataTreeBinding from "./ODataTreeBinding";
import type { Reading } from "./readingBinding";

export type { ModelParameters };

interface ODataModel extends Declared<typeof ODataModel>, ReturnType<typeof readSettings>, ForwardedFields {
  _oHelpers: Helpers;
  sDefaultChangeGroup: string;
  /** The group of all reads while the bindings refresh. */
  sRefreshGroupId?: string;
  aCallAfterUpdate: (() => void)[];
}

/** By the address of the `$metadata`. */
const mServiceData: Record<string, ServiceData> = {};

/** The model of an OData V2 service. It resolves paths and looks after its bindings; its helpers do the rest. */
const ODataModel = Object.assign(
  defineClass("vek.ui.model.odata.v2.ODataModel").extends(
    Model,
    {},
    {
      constructor: function (this: ODataModel, urlOrParameters: string | ModelParameters, more?: ModelParameters) {
        Model.call(this);
        const parameters =
          typeof urlOrParameters === "object" ? urlOrParameters : { ...more, serviceUrl: urlOrParameters };
        Object.assign(this, readSettings(parameters));
        this.oMessageParser?.setProcessor(this);
        this.aCallAfterUpdate = [];
        this._oHelpers = new Helpers(this, parameters, mServiceData);
        this.oData = this._oHelpers.store.entities;
        this.sDefaultChangeGroup = "changes";
        this.setDeferredGroups([this.sDefaultChangeGroup]);
        this.setChangeGroups({ "*": { groupId: this.sDefaultChangeGroup } });
        this._requireMetadata();
        // The first read goes in a batch, which needs a token. On its own way, it would cost a bad line another second.
        if (this.bUseBatch && this.bTokenHandling) this.securityTokenAvailable().catch(() => {});
      },

      ...eventAccessors({
        MetadataLoaded: "metadataLoaded",
        MetadataFailed: "metadataFailed",
        AnnotationsLoaded: "annotationsLoaded",
        AnnotationsFailed: "annotationsFailed",
        BatchRequestSent: "batchRequestSent",
        BatchRequestCompleted: "batchRequestCompleted",
      }),
      ...forwards.methods,
      ...selectAndExpand,

      // Settings and requests

      setUseBatch(useBatch: boolean): void {
        this.bUseBatch = useBatch;
      },

      setRefreshAfterChange(refresh: boolean): void {
        this.bRefreshAfterChange = refresh;
      },

      /** Has the service's messages reach the message model and the fields that they are about. */
      _provideMessageParser(): void {
        this.oMessageParser ??= new ODataMessageParser(this.sServiceUrl, this.oMetadata).setProcessor(this);
      },

      /** Replaces the application's headers. The model's own ones win over them. */
      setHeaders(headers?: HeaderMap): void {
        this._oHelpers.endpoint.customHeaders = { ...headers };
        this.oAnnotations.setHeaders(headers);
      },

      getChangeGroups(): Record<string, ChangeGroup> {
        return this.mChangeGroups;
      },

      onMetadataFailed(event: VekEvent): void {
        const error = event.getParameters();
        this._oHelpers.unanswered.note(this, error.statusCode ?? 0, () => this._requireMetadata());
        this.fireMetadataFailed(error);
        for (const binding of [...this.aBindings]) {
          if (!("bInitial" in binding && binding.bInitial)) continue;
          // The entity comes later, and takes what is entered for it until then.
          if (binding instanceof ODataContextBinding && UnansweredReads.isMeant(error))
            binding.oElementContext = binding._getAwaitedContext();
          binding._fireChange({ reason: ChangeReason.Change });
          binding.fireDataReceived({ error });
        }
      },

      /** If the metadata could not be loaded, it is asked for once more. @returns Whether it is there already. */
      _requireMetadata(): boolean {
        if (this.oMetadata.isFailed()) this.refreshMetadata();
        return this.oMetadata.isLoaded();
      },

      onAnnotationsLoaded(event: VekEvent): void {
        this.fireAnnotationsLoaded(event.getParameters());
      },

      onAnnotationsFailed(event: VekEvent): void {
        this.fireAnnotationsFailed(event.getParameters());
      },

      _getHeader: headerOf,
      _createEventInfo: requestEvents.infoOf,
      _createRequestID: (): string => script.uid(),
      _processChange: createChangeRequest,

      // Entities and paths

      /** As the store writes it, whatever the service has written last. */
      _getKey(entity?: Entity): string | undefined {
        const key = EntityStore.keyOf(entity);
        return key && this._oHelpers.store.spell(key);
      },

      getKey(entity?: Entity | Context): string | undefined {
        return entity instanceof Context ? entity.getPath().slice(1) : this._getKey(entity);
      },

      _nameByKey(context: Context): string {
        return nameRecord(this, context.getPath().slice(1));
      },

      createKey(entitySet: string, values: Values): string {
        const type = this.oMetadata._getEntityTypeByPath(entitySet);
        if (!type) throw new Error(`Could not find the entity type of "${entitySet}" in the service metadata`);
        const names = type.key.propertyRef.map(({ name }) => name);
        const missing = names.filter((name) => values[name] === undefined);
        if (missing.length) log.fatal(`${this} createKey: "${entitySet}" needs a value for ${missing.join(" and ")}`);
        const literals = names.map((name) => {
          const literal = ODataUtils.formatValue(values[name], this.oMetadata._getPropertyMetadata(type, name)?.type);
          return (names.length > 1 ? `${name}=` : "") + encodeURIComponent(literal);
        });
        return `${entitySet}(${literals.join(",")})`;
      },

      getETag: (entity?: Entity | null): string | undefined => entity?.__metadata?.etag,

      _getETag(path: string, context?: MaybeContext, data?: Entity): string | undefined {
        return this.getETag(data) ?? this.getETag(this._getObject(this._normalizePath(path, context), undefined, true));
      },

      _isCreatedEntity: (entity?: Entity | null): boolean => !!entity?.__metadata?.created,

      isMetaModelPath: (path?: string): boolean => !!path?.includes("/##"),

      /** A member without a value is not sent, which leaves keys and defaults to the service. */
      _getDefaultPropertyValue: (_name: string, _namespace: string): Value => undefined,

      _removeReferences: (entity: Entity): Entity =>
        Object.fromEntries(Object.entries(entity).filter(([, value]) => !value?.__list && value?.__ref === undefined)),

      /** @param canonical Starts at the last entity on the way. */
      resolve(path: string | undefined, context?: MaybeContext, canonical?: boolean): string | undefined {
        const resolved: string | undefined = Model.prototype.resolve.call(this, path, context);
        return canonical && resolved ? this._oHelpers.store.canonicalPathOf(resolved) : resolved;
      },

      /** The stored entity that holds a path; `place` learns its key and the rest of the path. */
      getEntityByPath(path: string, context?: MaybeContext, place: Place = {}): Entity | undefined {
        const [, key, ...steps] = this.resolve(path, context, true)?.split("/") ?? [];
        if (!Object.hasOwn(this.oData, key)) return undefined;
        Object.assign(place, { key, propertyPath: steps.join("/") });
        return this.oData[key];
      },

      /** For a navigation property: the related entity, the keys of the related entities, or nothing if not loaded. */
      getProperty(path: string, context?: MaybeContext): Value {
        return this._getObject(path, context);
      },

      /** Not a copy, unless it has pending changes. */
      getData(path = "/", context?: MaybeContext): Value {
        return this._getObject(path, context);
      },

      getOriginalProperty(path: string, context?: MaybeContext): Value {
        return this._getObject(path, context, true);
      },

      isList(path: string, context?: MaybeContext): boolean {
        return this.oMetadata._isCollection(this.resolve(path, context) ?? "");
      },

      _getObject(path: string, context?: MaybeContext, withoutChanges?: boolean): Value {
        const { store, changes, description } = this._oHelpers;
        const resolved = this.resolve(path, context);
        if (!resolved) return this.isLegacySyntax() ? this.oData : null;
        if (resolved === "/") return this.oData;
        if (resolved.includes("/#") && this.oMetadata.isLoaded()) return description.valueAt(resolved);
        const value = store.valueAt(resolved, withoutChanges ? undefined : changes.records);
        return (value as unknown) instanceof Date ? script.deepCopy(value) : value;
      },

      /** Whether a change of the path is on its way to the service. */
      isLaundering(path: string, context?: MaybeContext): boolean {
        const { mLaunderingState: counts } = this;
        // Each binding asks this at each change, and finding a record by its links takes time.
        return !script.isEmptyObject(counts) && counts[this.resolve(path, context, true) ?? ""] > 0;
      },

      // Bindings

      bindProperty: makes(() => ODataPropertyBinding),
      bindContext: makes(() => ODataContextBinding),
      bindList: makes(() => ODataListBinding),
      bindTree: makes(() => ODataTreeBinding),

      destroyBindingContext(_context: Context): void {},

      checkUpdate(force?: boolean, async?: boolean, changedKeys?: ChangedKeys, metaModelOnly?: boolean): void {
        if (metaModelOnly && !async) {
          for (const binding of this.aBindings) {
            if (this.isMetaModelPath(binding._getResolvedPath())) binding.checkUpdate(force, changedKeys);
          }
        } else {
          Model.prototype.checkUpdate.call(this, force, async, changedKeys);
        }
        if (!async) this.aCallAfterUpdate.splice(0).forEach(isolate);
      },

      checkDataState(): void {
        this._oBindings.askEach((binding) => binding.checkDataState());
      },

      /** Has only those bindings look for changes which read one of these records. */
      _checkReaders(records: readonly unknown[], changedKeys: ChangedKeys): void {
        this._oBindings.askEach(
          (binding) => binding.checkUpdate(false, changedKeys),
          this._oBindings.readersOfAll(records),
        );
      },

      /** Runs the callback once, when the bindings have been checked next. */
      callAfterUpdate(callback: () => void): void {
        this.aCallAfterUpdate.push(callback);
      },

      /** Has all bindings read again. Entities with pending changes are never removed. */
      refresh(force?: boolean, removeData?: boolean, groupId?: string): void {
        this._requireMetadata();
        if (removeData) this._oHelpers.store.forgetAll((key) => key in this.mChangedEntities);
        this._refresh(force, groupId);
        if (force) this.checkUpdate(true, true);
      },

      _refresh(force?: boolean, groupId?: string, changedKeys?: ChangedKeys, createdTypes?: ChangedKeys): void {
        const refresh = () => this._askReaders((binding) => binding._refresh?.(force, changedKeys, createdTypes));
        this._readWithin(groupId, refresh);
      },

      /** Has all that the bindings read at once go in the group. */
      _readWithin(groupId: string | undefined, refresh: () => void): void {
        this.sRefreshGroupId = groupId;
        try {
          refresh();
        } finally {
          this.sRefreshGroupId = undefined;
        }
      },

      /**
       * Tells the bindings of confirmed changes, and has those read again that may have missed some. Grids read a moment after a
       * change has left, and users refresh a list during a save: the service may have answered them before. And only the answer
       * has told whose parts a function has changed, so nobody has asked for these in the same `$batch`.
       * @param update Shows what has come.
       * @param journey That of the changes. None if nothing has been read again with them.
       */
      _catchUp(changedKeys: ChangedKeys, createdTypes: ChangedKeys, update: () => void, journey?: Journey): void {
        const isRemoval = ([key, request]: [string, unknown]) =>
          (request as Request).method === "DELETE" && !this.oData[key];
        const removed = Object.fromEntries(Object.entries(changedKeys).filter(isRemoval));
        if (!script.isEmptyObject(removed)) this._askReaders((binding) => binding._removeGone?.(removed));
        update();

        const [changed, created] = this.bRefreshAfterChange ? [changedKeys, createdTypes] : [removed, {}];
        const keys = Object.keys(changed);
        const typesOf = keys.map((key) => [this.oMetadata._getEntityTypeByPath(`/${key}`)?.entityType, true]);
        const types = { ...created, ...Object.fromEntries(typesOf) };
        if (script.isEmptyObject(types)) return;
        const { chronicle, inquiries } = this._oHelpers;
        const unread = Object.fromEntries(keys.filter((key) => chronicle.isOld(key)).map((key) => [key, changed[key]]));
        const isBehind = !script.isEmptyObject(unread);
        this._askReaders((binding) => {
          if (!journey) binding._refresh?.(false, changed, created);
          else if (chronicle.mayMiss(binding._oReads?.journeys ?? [], journey))
            binding._refresh?.(false, changed, types);
          else if (isBehind) binding._refresh?.(false, unread, {});
        });
        if (isBehind) inquiries.readOthers(unread);
      },

      _askReaders(ask: (binding: Partial<Omit<Reading, "oModel">>) => void): void {
        this._oBindings.askEach((binding) => ask(binding as Partial<Omit<Reading, "oModel">>));
      },

      destroy(): void {
        Model.prototype.destroy.call(this);
        // What is still to be sent builds on it.
        this.oData = this._oHelpers.store.entities;
        this._oHelpers.destroy();
      },
    },
  ),
  { mServiceData },
);

defineGetters<ODataModel>(ODataModel.prototype, forwards.fields);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataModel": ODataModel;
  }
}

export default ODataModel;
