import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import type MessageParser from "vek/ui/core/message/MessageParser";
import BindingMode from "../../BindingMode";
import type Context from "../../Context";
import eventAccessors from "../../eventAccessors";
import Model, { type ChangedKeys } from "../../Model";
import type { Filters, MaybeContext, Sorters, Values } from "../../types";
import CountMode from "../CountMode";
import type { HeaderMap } from "../client/records";
import type ODataMessageParser from "../ODataMessageParser";
import ODataMetadata from "../ODataMetadata";
import type ODataMetaModel from "../ODataMetaModel";
import ODataUtils, { type UrlParameters } from "../ODataUtils";
import OperationMode from "../OperationMode";
import UpdateMethod from "../UpdateMethod";
import changeRequests from "./model/changeRequests";
import changes from "./model/changes";
import editTurns from "./model/editTurns";
import operations from "./model/operations";
import outcomes from "./model/outcomes";
import queue from "./model/queue";
import type { ChangeGroup, Entity, Queues, Request } from "./model/records";
import requestEvents from "./model/requestEvents";
import securityToken from "./model/securityToken";
import selection from "./model/selection";
import sending, { type PendingHandle } from "./model/sending";
import service from "./model/service";
import store from "./model/store";
import ODataAnnotations from "./ODataAnnotations";
import ODataContextBinding from "./ODataContextBinding";
import ODataListBinding from "./ODataListBinding";
import ODataPropertyBinding from "./ODataPropertyBinding";
import ODataTreeBinding from "./ODataTreeBinding";

export interface ModelParameters {
  serviceUrl?: string;
  user?: string;
  password?: string;
  headers?: HeaderMap;
  tokenHandling?: boolean;
  withCredentials?: boolean;
  maxDataServiceVersion?: string;
  useBatch?: boolean;
  refreshAfterChange?: boolean;
  annotationURI?: string | string[];
  loadAnnotationsJoined?: boolean;
  defaultBindingMode?: BindingMode;
  defaultCountMode?: CountMode;
  defaultOperationMode?: OperationMode;
  defaultUpdateMethod?: UpdateMethod;
  metadataNamespaces?: Record<string, string>;
  /** For all requests but that of `$metadata`. */
  serviceUrlParams?: UrlParameters;
  metadataUrlParams?: UrlParameters;
  /** False speaks Atom. */
  json?: boolean;
  messageParser?: MessageParser & Pick<ODataMessageParser, "parse">;
  skipMetadataAnnotationParsing?: boolean;
  disableHeadRequestForToken?: boolean;
  sequentializeRequests?: boolean;
  disableSoftStateHeader?: boolean;
  /** In small letters; their values go into `__metadata.headers` of the entities that come with them. */
  bindableResponseHeaders?: string[];
}

/** What the models of one service share. */
interface ServiceData {
  oMetadata?: ODataMetadata;
  securityToken?: string;
}

/** A binding that reads by itself. */
interface Refreshable {
  _refresh?(force?: boolean, changedKeys?: ChangedKeys, createdTypes?: ChangedKeys): void;
  _catchUp?(removedKeys: ChangedKeys, changedKeys: ChangedKeys, createdTypes: ChangedKeys): void;
}

interface ODataModel extends Declared<typeof ODataModel>, ReturnType<typeof readSettings> {
  /** Without a query and without a closing slash. */
  sServiceUrl: string;
  aUrlParams: string[];
  oHeaders: HeaderMap;
  mCustomHeaders: HeaderMap;
  sSessionContextId?: string;

  oServiceData: ServiceData;
  oMetadata: ODataMetadata;
  oAnnotations: ODataAnnotations;
  pAnnotationsLoaded: Promise<unknown>;
  oMetaModel?: ODataMetaModel;
  bMetaModelLoaded?: boolean;

  /** By key: the changed members, and a copy of the entity's `__metadata`. */
  mChangedEntities: Record<string, Entity>;
  /** By key: the turn of the last change that the service has confirmed. */
  mChangeTurns: Map<string, number>;
  iTurn: number;
  /** By path: how many unanswered changes touch it. */
  mLaunderingState: Record<string, number>;
  /** The requests for pending changes that have left their queue, each with the promise of its end. */
  oUnansweredEdits: Map<Request, Promise<void>>;
  sDefaultChangeGroup: string;
  mChangeGroups: Record<string, ChangeGroup>;
  mDeferredGroups: Record<string, string>;

  mRequests: Queues;
  mDeferredRequests: Queues;
  oRequestTimer?: number;
  aPendingRequestHandles: PendingHandle[];
  pSequentialRequestCompleted: Promise<void>;
  pSecurityToken?: Promise<string | undefined>;
  pReadyForRequest: Promise<string | undefined>;
  /** The group of all reads while the bindings refresh, and whether that group is just being sent. */
  sRefreshGroupId?: string;
  bIncludeInCurrentBatch: boolean;
  aCallAfterUpdate: (() => void)[];
}

/** By the address of the `$metadata`. */
const mServiceData: Record<string, ServiceData> = {};
const SOFT_STATE = { "vek-contextid-accept": "header" };

/** The model of an OData V2 service. Its members stand in the folder `model`, by their job. */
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

        this.oData = Object.create(null);
        this.mChangeTurns = new Map();
        this.iTurn = 0;
        this.mChangedEntities = Object.create(null);
        this.mLaunderingState = {};
        this.oUnansweredEdits = new Map();
        this.sDefaultChangeGroup = "changes";
        this.setDeferredGroups([this.sDefaultChangeGroup]);
        this.setChangeGroups({ "*": { groupId: this.sDefaultChangeGroup } });
        this.mRequests = {};
        this.mDeferredRequests = {};
        this.aPendingRequestHandles = [];
        this.pSequentialRequestCompleted = Promise.resolve();
        this.pReadyForRequest = Promise.resolve(undefined);
        this.bIncludeInCurrentBatch = false;
        this.aCallAfterUpdate = [];

        const [root, query] = (parameters.serviceUrl ?? "").split(/\?(.*)/);
        this.sServiceUrl = root.replace(/\/$/, "");
        this.aUrlParams = query ? [query] : [];
        if (Configuration.current.getStatistics()) this.aUrlParams.push("vek-statistics=true");
        this.setHeaders(parameters.headers);
        loadMetadata(this, parameters);
        this.aUrlParams.push(...ODataUtils._createUrlParamsArray(parameters.serviceUrlParams));
        this.oHeaders = defaultHeaders(this);
      },

      ...eventAccessors({
        MetadataLoaded: "metadataLoaded",
        MetadataFailed: "metadataFailed",
        AnnotationsLoaded: "annotationsLoaded",
        AnnotationsFailed: "annotationsFailed",
        BatchRequestSent: "batchRequestSent",
        BatchRequestCompleted: "batchRequestCompleted",
      }),
      ...service,
      ...securityToken,
      ...operations,
      ...changes,
      ...changeRequests,
      ...editTurns,
      ...queue,
      ...sending,
      ...outcomes,
      ...requestEvents,
      ...store,
      ...selection,

      setUseBatch(useBatch: boolean): void {
        this.bUseBatch = useBatch;
      },

      setRefreshAfterChange(refresh: boolean): void {
        this.bRefreshAfterChange = refresh;
      },

      bindProperty(path: string, context?: MaybeContext, parameters?: Values): ODataPropertyBinding {
        return new ODataPropertyBinding(this, path, context, parameters);
      },

      bindContext(path: string, context?: MaybeContext, parameters?: Values): ODataContextBinding {
        return new ODataContextBinding(this, path, context, parameters);
      },

      bindList(
        path: string,
        context?: MaybeContext,
        sorters?: Sorters,
        filters?: Filters,
        more?: Values,
      ): ODataListBinding {
        return new ODataListBinding(this, path, context, sorters, filters, more);
      },

      bindTree(
        path: string,
        context?: MaybeContext,
        filters?: Filters,
        more?: Values,
        sorters?: Sorters,
      ): ODataTreeBinding {
        return new ODataTreeBinding(this, path, context, filters, more, sorters);
      },

      destroyBindingContext(_context: Context): void {},

      checkUpdate(force?: boolean, async?: boolean, changedKeys?: ChangedKeys, metaModelOnly?: boolean): void {
        if (metaModelOnly && !async) {
          for (const binding of this.aBindings) {
            if (this.isMetaModelPath(binding._getResolvedPath())) binding.checkUpdate(force, changedKeys);
          }
        } else {
          Model.prototype.checkUpdate.call(this, force, async, changedKeys);
        }
        if (!async) for (const callback of this.aCallAfterUpdate.splice(0)) callback();
      },

      /** Runs the callback once, when the bindings have been checked next. */
      callAfterUpdate(callback: () => void): void {
        this.aCallAfterUpdate.push(callback);
      },

      /** Has all bindings read again. Entities with pending changes are never removed. */
      refresh(force?: boolean, removeData?: boolean, groupId?: string): void {
        if (removeData) {
          for (const key in this.oData) if (!this.mChangedEntities[key]) delete this.oData[key];
        }
        this._refresh(force, groupId);
        if (force) this.checkUpdate(true, true);
      },

      _refresh(force?: boolean, groupId?: string, changedKeys?: ChangedKeys, createdTypes?: ChangedKeys): void {
        this.sRefreshGroupId = groupId;
        try {
          for (const binding of this.aBindings) (binding as Refreshable)._refresh?.(force, changedKeys, createdTypes);
        } finally {
          this.sRefreshGroupId = undefined;
        }
      },

      /** Tells the bindings of confirmed changes, which a read that is still under way may have missed. */
      _catchUp(changedKeys: ChangedKeys, createdTypes: ChangedKeys): void {
        const isRemoval = ([key, request]: [string, unknown]) =>
          (request as Request).method === "DELETE" && !this.oData[key];
        const removed = Object.fromEntries(Object.entries(changedKeys).filter(isRemoval));
        const [keys, types] = this.bRefreshAfterChange ? [changedKeys, createdTypes] : [removed, {}];
        if (!Object.keys({ ...keys, ...types }).length) return;
        for (const binding of this.aBindings) (binding as Refreshable)._catchUp?.(removed, keys, types);
      },

      destroy(): void {
        Model.prototype.destroy.call(this);
        this._dropRequests();
        this.mChangedEntities = {};
        this.oMetadata.detachFailed(this.onMetadataFailed, this);
        this.oAnnotations.destroy();
        this.oMetaModel?.destroy();
      },
    },
  ),
  { mServiceData },
);

function readSettings(parameters: ModelParameters) {
  return {
    sUser: parameters.user,
    sPassword: parameters.password,
    bJSON: parameters.json !== false,
    bUseBatch: parameters.useBatch !== false,
    bRefreshAfterChange: parameters.refreshAfterChange !== false,
    bTokenHandling: parameters.tokenHandling !== false,
    bWithCredentials: parameters.withCredentials === true,
    bLoadAnnotationsJoined: parameters.loadAnnotationsJoined !== false,
    bSkipMetadataAnnotationParsing: !!parameters.skipMetadataAnnotationParsing,
    bDisableHeadRequestForToken: !!parameters.disableHeadRequestForToken,
    bSequentializeRequests: !!parameters.sequentializeRequests,
    bDisableSoftStateHeader: !!parameters.disableSoftStateHeader,
    sMaxDataServiceVersion: parameters.maxDataServiceVersion,
    sAnnotationURI: parameters.annotationURI,
    sDefaultBindingMode: (parameters.defaultBindingMode ?? BindingMode.OneWay) as BindingMode,
    sDefaultCountMode: parameters.defaultCountMode ?? CountMode.Request,
    sDefaultOperationMode: parameters.defaultOperationMode ?? OperationMode.Server,
    sDefaultUpdateMethod: parameters.defaultUpdateMethod ?? UpdateMethod.Merge,
    aBindableResponseHeaders: parameters.bindableResponseHeaders ?? null,
    oMessageParser: parameters.messageParser,
  };
}

function loadMetadata(model: ODataModel, parameters: ModelParameters): void {
  const url = model._createRequestUrl(
    "/$metadata",
    null,
    ODataUtils._createUrlParamsArray(parameters.metadataUrlParams),
  );
  const headers = { ...model.mCustomHeaders, ...(!model.bDisableSoftStateHeader && SOFT_STATE) };
  mServiceData[url] ??= {};
  model.oServiceData = mServiceData[url];
  model.oServiceData.oMetadata ??= new ODataMetadata(url, {
    async: true,
    user: model.sUser,
    password: model.sPassword,
    headers,
    namespaces: parameters.metadataNamespaces,
    withCredentials: model.bWithCredentials,
  });
  const metadata = model.oServiceData.oMetadata;
  model.oMetadata = metadata;

  model.oAnnotations = new ODataAnnotations(metadata, {
    source: model.sAnnotationURI,
    skipMetadata: model.bSkipMetadataAnnotationParsing,
    headers,
    combineEvents: true,
  });
  model.oAnnotations.attachAllFailed(model.onAnnotationsFailed, model);
  model.oAnnotations.attachSomeLoaded(model.onAnnotationsLoaded, model);
  model.pAnnotationsLoaded = model.oAnnotations.loaded();

  metadata.loaded().then(() => model._initializeMetadata());
  if (!metadata.isLoaded()) metadata.attachFailed(model.onMetadataFailed, model);
  if (metadata.isFailed()) model.refreshMetadata();
}

function defaultHeaders(model: ODataModel): HeaderMap {
  const json = model.sMaxDataServiceVersion === "3.0" ? "application/json;odata=fullmetadata" : "application/json";
  const token = model.bTokenHandling && model.oServiceData.securityToken;
  return {
    ...(!model.bDisableSoftStateHeader && SOFT_STATE),
    Accept: model.bJSON ? json : "application/atom+xml,application/atomsvc+xml,application/xml",
    ...(token && { "x-csrf-token": token }),
    "Accept-Language": Configuration.current.getLanguageTag(),
    DataServiceVersion: "2.0",
    MaxDataServiceVersion: model.sMaxDataServiceVersion ?? "2.0",
    "vek-cancel-on-close": "true",
  };
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataModel": ODataModel;
  }
}

export default ODataModel;
