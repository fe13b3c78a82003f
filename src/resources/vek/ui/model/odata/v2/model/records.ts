// Types only: what the parts of the V2 model hand each other.
import type MessageParser from "vek/ui/core/message/MessageParser";
import type BindingMode from "../../../BindingMode";
import type { MaybeContext, Value, Values } from "../../../types";
import type CountMode from "../../CountMode";
import type { Answer, Handle, HeaderMap, ODataRequest, ODataResponse, RequestError } from "../../client/records";
import type ODataMessageParser from "../../ODataMessageParser";
import type ODataMetadata from "../../ODataMetadata";
import type { UrlParameters } from "../../ODataUtils";
import type OperationMode from "../../OperationMode";
import type { Change, Moment } from "../../sync/types";
import type UpdateMethod from "../../UpdateMethod";
import type { Content } from "./Omissions";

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
  messageParser?: MessageParser &
    Pick<ODataMessageParser, "parse"> &
    Partial<Pick<ODataMessageParser, "_forgetEntity" | "_parseHeader" | "_createTarget">>;
  skipMetadataAnnotationParsing?: boolean;
  disableHeadRequestForToken?: boolean;
  sequentializeRequests?: boolean;
  disableSoftStateHeader?: boolean;
  /** In small letters; their values go into `__metadata.headers` of the entities that come with them. */
  bindableResponseHeaders?: string[];
}

/** What the models of one service share. */
export interface ServiceData {
  oMetadata?: ODataMetadata;
  securityToken?: string;
}

export type OnSuccess = (data: Value, response: ODataResponse) => void;
export type OnError = (error: RequestError) => void;

/** An entity as the store holds it: a navigation property is `{__ref}`, `{__list}`, `{__deferred}` or null. */
export type Entity = Values;

/** Where in the store a path ends. */
export interface Place {
  key?: string;
  /** Empty for the entity itself. */
  propertyPath?: string;
}

/** Shared by requests that leave together: places in the order in which requests leave and are answered. */
export interface Journey {
  left: number;
  /** When the changes among them were confirmed. Without any it is the same. */
  turn: number;
  /** The same for what was read with them, unless requests that had left later were quicker: by these, more may be known. */
  readTurn: number;
  answered: number;
  /** When they were answered, by the clock: the order's times stand still while a device sleeps. */
  at: number;
}

export interface Request extends ODataRequest {
  requestID?: string;
  /** Queued requests with the same key replace one another. */
  key?: string;
  /** The qualified names of the types of which it creates an entity. */
  entityTypes?: Record<string, boolean>;
  /** When an application has asked for that, though it is queued a moment later. */
  _createdAt?: Moment;
  /** What the events of its sending are about. */
  eventInfo?: { requests: (Travelling | Caller)[]; batch: boolean };
  bTokenReset?: boolean;
  /** Once it has left. */
  _journey?: Journey;
  /** The change set in which it has left, itself among them. */
  _changeSet?: readonly Request[];
  _aborted?: boolean;
  /** How the change of an entity is to be sent. */
  _updateMethod?: UpdateMethod;
  /** A read that a save waits for. It goes on where others end with the model. */
  _isForSave?: boolean;
  /** A read that nobody misses if it fails. */
  _isAside?: boolean;
  _handle?: SharedHandle;
}

export interface Response extends ODataResponse {
  _imported?: boolean;
  /** Once it has been completed. */
  _content?: Content;
  /** That of its request. */
  _journey?: Journey;
}

export interface Caller {
  request: Request;
  fnSuccess?: OnSuccess;
  fnError?: OnError;
  requestHandle?: Handle;
}

/** One request to the service, and all who wait for it. */
export interface QueuedRequest {
  request: Request;
  parts: Caller[];
  groupId?: string;
  changeSetId?: string;
  /** None once more if it has to leave again, which nobody need know. */
  response?: Answer;
  /** What it does, as the heart knows that. */
  changes?: Change[];
}

/** An element of a `$batch`: a read, or a change set. */
export type Travelling = QueuedRequest | QueuedRequest[];

export interface GroupQueue {
  map: Record<string, QueuedRequest | undefined>;
  requests: QueuedRequest[];
  changes: Record<string, QueuedRequest[]>;
}

/** By group id. Requests that name no group or change set stand under the text "undefined". */
export type Queues = Record<string, GroupQueue>;

/** An HTTP request is aborted only when all callers that travel in it have given up. */
export interface SharedHandle extends Handle {
  journey: Journey;
  iRelevantRequests: number;
  oRequestHandle?: Handle;
}

export interface Grouping {
  groupId?: string;
  /** An older name of `groupId`. */
  batchGroupId?: string;
  changeSetId?: string;
}

export interface ChangeGroup extends Grouping {
  /** Gives each entity's change a change set of its own. */
  single?: boolean;
}

export interface CallParameters extends Grouping {
  context?: MaybeContext;
  urlParameters?: UrlParameters;
  headers?: HeaderMap;
  eTag?: string;
  success?: OnSuccess;
  error?: OnError;
}

/** `__metadata.created` of a new entity or a function call: how it is to be sent. */
export interface Creation extends CallParameters {
  /** The collection's path, or the function's name. */
  key: string;
  method?: string;
  functionImport?: boolean;
}

export interface BindingParameters extends Grouping {
  select?: string;
  expand?: string;
  custom?: Values;
}
