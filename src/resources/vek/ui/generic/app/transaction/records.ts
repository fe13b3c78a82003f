// Types only: what the transaction controllers take and give.
import type Binding from "vek/ui/model/Binding";
import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import type { FunctionImport } from "vek/ui/model/odata/metadata/schema";
import type { Value, Values } from "vek/ui/model/types";
import type Turn from "./Turn";

export type ChangedBinding = Binding & { getBoundContext?(): Context; refresh(force?: boolean, group?: string): void };

/** One record serves an operation's own request and its submit. */
export interface RequestParameters {
  batchGroupId?: string;
  changeSetId?: string;
  urlParameters?: Values;
  functionImport?: FunctionImport;
  headers?: Record<string, string>;
  context?: Context;
  /** What a submit is for, where that isn't `context`. It takes along the edits of these documents; without any, all. */
  contexts?: Context[];
  /** Of the entity as the user has seen it: the service refuses the call if it has changed since. */
  eTag?: string;
  successMsg?: string;
  failedMsg?: string;
  /** Send even without pending changes: the group holds the operation's own request. */
  forceSubmit?: boolean;
  onlyIfPending?: boolean;
  noShowSuccessToast?: boolean;
  noShowResponse?: boolean;
  noBlockUI?: boolean;
  draftSave?: boolean;
  binding?: ChangedBinding;
  /** "$select=…" and perhaps "$expand=…". */
  readParameters?: string[];
  /** Set by the submit. */
  pendingChanges?: boolean;
  /** When the user has asked for it, by `performance.now()`. Set by the submit. */
  pressedAt?: number;
  /** Set by the submit. */
  turn?: Turn;
}

/** What the model's success callback gives. */
export interface RawResponse {
  responseData?: Value;
  httpResponse?: Values;
  context?: Context;
}

export interface Callbacks {
  success(data: Value, response: Values): void;
  error(error: unknown): void;
}

export interface Response {
  data?: Value;
  response?: Values;
  /** Of the entity in the answer. */
  context?: Context;
}

/** Of a step that leads to an entity, such as a draft. */
export interface EntityResponse extends Response {
  context: Context;
}

export interface Failure {
  message?: string;
  /** Has no status where the failure is not the answer of a service. */
  response?: RequestError;
}

/** A view's custom data under the id of a field group that sets off a side effect. */
export interface SideEffectGroup {
  /** The annotation's term, with its qualifier. */
  name: string;
  /** The path of the entity. */
  context: string;
  /** The kind of record that carries the annotation: "entityType", "entitySet". */
  originType: string;
  originNamespace?: string;
  originName: string;
}
