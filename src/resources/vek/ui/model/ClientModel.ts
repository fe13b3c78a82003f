import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { MessagesByTarget } from "vek/ui/core/message/MessageProcessor";
import log from "vek.util.log";
import type Binding from "./Binding";
import ClientContextBinding from "./ClientContextBinding";
import type ClientListBinding from "./ClientListBinding";
import type Context from "./Context";
import createBindingContext from "./createBindingContext";
import Model, { type ChangedKeys } from "./Model";
import MessagePlaces from "./records/MessagePlaces";
import RecordContext from "./records/RecordContext";
import type RecordList from "./records/RecordList";
import Records from "./records/Records";
import type { MaybeContext, Value, Values } from "./types";

export interface LoadRequest {
  url: string;
  /** Sent in the address of a GET, and as a form otherwise. */
  parameters?: string | Values | null;
  async?: boolean;
  type?: string;
  /** False asks the server even where the browser has the answer. */
  cache?: boolean;
  headers?: Record<string, string>;
  /** What comes is added to the data that are there. */
  merge?: boolean;
  accept: string;
}

interface Load {
  giveUp(): void;
  /** Once it is answered. */
  finish?(): void;
}

interface ClientModel extends Declared<typeof ClientModel> {
  /** Those that have not ended, in their order. */
  _oRequests: Map<XMLHttpRequest, Load>;
  /** Why there are no data, or none of the last load. */
  _oLoadFailure?: object;
  _oRecords: Records;
  _oMessagePlaces: MessagePlaces;
  /** Rises with each change. */
  _iChanges: number;
  /** The record at which all paths begin. */
  _getRoot(): Value;
  /** The entries of the list that the steps lead to from a record; nothing if something else is there. */
  _getEntriesIn(record: Value, steps: readonly string[]): readonly Value[] | undefined;
  /** The record at a path below another. */
  _getRecordIn(record: Value, path: string): Value;
  /** The members by which a copy of a record can be known; nothing for what is never copied. */
  _getMembersOf(record: Value): Values | undefined;
  /** The value at the path, or nothing. */
  _getObject(path: string, context?: MaybeContext): Value;
  /** Gives false where the path leads nowhere. With `async`, bindings hear of it after the running script. */
  setProperty(path: string, value: Value, context?: MaybeContext, async?: boolean): boolean;
}

/** The base of the models that hold all their data in the page. */
const ClientModel = defineClass("vek.ui.model.ClientModel").extends(
  Model,
  { abstract: true },
  {
    constructor: function (this: ClientModel) {
      Model.call(this);
      this._oRequests = new Map();
      this._oLoadFailure = undefined;
      this._oRecords = new Records(this);
      this._oMessagePlaces = new MessagePlaces(this);
      this._iChanges = 0;
    },

    /** The model's own data, not a copy. */
    getData(): Value {
      return this.oData;
    },

    isList(path: string, context?: MaybeContext): boolean {
      return Array.isArray(this._getObject(path, context));
    },

    /**
     * The app may have changed the data by itself. A list that is shown in part is read again even if it is unchanged: its
     * control may want more or less of it.
     */
    refresh(force?: boolean): void {
      this._iChanges++;
      for (const binding of force ? [] : this.aBindings) {
        if ((binding as ClientListBinding).iLastLength) binding.checkUpdate(true);
      }
      Model.prototype.refresh.call(this, force);
    },

    /** `getContext` gives a place in the data. This gives the record that is there, and goes with it. */
    contextOf(path: string, context?: MaybeContext): MaybeContext {
      if (context instanceof RecordContext && path?.[0] !== "/") return this._oRecords.contextOf(path, context);
      const resolved = this.resolve(path, context);
      return resolved ? this._oRecords.contextOf(resolved) : null;
    },

    keyOf(context: Context): unknown {
      return context instanceof RecordContext
        ? this._oRecords.keyOf("", context)
        : this._oRecords.keyOf(context.getPath());
    },

    /** The list at a path; nothing if something else is there. */
    _getRecords(path: string, context?: MaybeContext): RecordList | undefined {
      if (context instanceof RecordContext && path?.[0] !== "/") return this._oRecords.listAt(path, context);
      const resolved = this.resolve(path, context);
      return resolved ? this._oRecords.listAt(resolved) : undefined;
    },

    /** What `keyOf` gives for the record that has the value at a path: an entry of a list, or what holds the value. */
    recordAt(path: string, context?: MaybeContext): unknown {
      if (context instanceof RecordContext && path[0] !== "/") return this._oRecords.holderOf(path, context);
      return this._oRecords.holderOf(this.resolve(path, context) ?? "/");
    },

    /** First the contexts go where their records are now, so that all bindings look at their own. */
    checkUpdate(force?: boolean, async?: boolean, changedKeys?: ChangedKeys): void {
      if (!async) this._oRecords.follow();
      Model.prototype.checkUpdate.call(this, force, async, changedKeys);
      const moved = async ? [] : this._oMessagePlaces.follow();
      if (moved.length) this.fireMessageChange({ newMessages: moved });
    },

    setMessages(messages?: MessagesByTarget | null): void {
      this._oMessagePlaces.take(Object.values(messages ?? {}).flat());
      Model.prototype.setMessages.call(this, messages);
    },

    createBindingContext,

    destroyBindingContext(_context: Context): void {},

    bindContext(path: string, context?: MaybeContext, parameters?: Values): ClientContextBinding {
      return new ClientContextBinding(this, path, context, parameters);
    },

    /** A list that is bound after a load has failed tells the user of that, too. */
    addBinding(binding: Binding): void {
      Model.prototype.addBinding.call(this, binding);
      if (!this._oLoadFailure || !isOfMany(binding)) return;
      setTimeout(() => this._oLoadFailure && binding.fireDataReceived({ error: this._oLoadFailure }));
    },

    /** For the bindings of lists: the last load has failed, or that is over. */
    _tellLoaded(failure?: object): void {
      if (!failure && !this._oLoadFailure) return;
      this._oLoadFailure = failure;
      this._oBindings.askEach((binding) => {
        if (isOfMany(binding)) binding.fireDataReceived(failure ? { error: failure } : { data: this.oData });
      });
    },

    /**
     * Fetches a text and fires the request events. What was asked for before and has yet to come would replace it, and is
     * given up.
     * @param take Makes the text the model's data; gives the reason if it cannot be read.
     */
    _load(request: LoadRequest, take: (text: string) => string | undefined): void {
      if (this.bDestroyed) return;
      const { url, type = "GET", async = true, headers } = request;
      const info = { url, type, async, headers };
      const xhr = new XMLHttpRequest();
      if (!request.merge) for (const load of [...this._oRequests.values()]) load.giveUp();
      const giveUp = () => {
        if (!this._oRequests.delete(xhr)) return;
        xhr.abort();
        this.fireRequestCompleted({ ...info, success: false, errorobject: { message: "abort", statusCode: 0 } });
      };
      const finish = () => {
        if (!this._oRequests.delete(xhr)) return;
        const { status: statusCode, statusText, responseText } = xhr;
        // Files that come with the app have no status.
        const arrived = (statusCode >= 200 && statusCode < 300) || (statusCode === 0 && !!responseText);
        const message = arrived ? take(responseText) : "error";
        if (!message) {
          this.fireRequestCompleted({ ...info, success: true });
          return;
        }
        const errorobject = { message, statusCode, statusText, responseText };
        log.error(`Could not load ${url}: ${message}`, `${statusCode} ${statusText}`, this.getMetadata().getName());
        this.fireRequestCompleted({ ...info, success: false, errorobject });
        this.fireRequestFailed(errorobject);
        this._tellLoaded(errorobject);
      };

      const body = open(xhr, { ...request, ...info });
      const load: Load = { giveUp };
      this._oRequests.set(xhr, load);
      this.fireRequestSent(info);
      if (async) {
        xhr.onloadend = () => {
          if (!this._oRequests.has(xhr)) return;
          load.finish = finish;
          finishInOrder(this._oRequests.values());
        };
      }
      try {
        xhr.send(body);
      } catch (error) {
        if ((error as Error).name !== "NetworkError") throw error;
      }
      if (!async) finish();
    },

    destroy(): void {
      Model.prototype.destroy.call(this);
      this._oRecords = new Records(this);
      const requests = [...this._oRequests.keys()];
      this._oRequests.clear();
      for (const xhr of requests) xhr.abort();
    },
  },
);

const isOfMany = (binding: object): boolean => "getContexts" in binding || "getRootContexts" in binding;

/** What is to be added to other data waits for these. */
function finishInOrder(loads: Iterable<Load>): void {
  for (const load of [...loads]) {
    if (!load.finish) return;
    load.finish();
  }
}

/** Prepares the request and gives its body. */
function open(xhr: XMLHttpRequest, request: LoadRequest & { type: string; async: boolean }): string | null {
  const { url, parameters, type, async, cache, headers, accept } = request;
  const form = typeof parameters === "string" ? parameters : String(new URLSearchParams(parameters ?? {}));
  const isGet = type.toUpperCase() === "GET";
  const query = isGet ? [form, cache === false && `_=${Date.now()}`].filter(Boolean).join("&") : "";
  xhr.open(type, query ? url + (url.includes("?") ? "&" : "?") + query : url, async);

  const all = new Headers(headers);
  if (!all.has("Accept")) all.set("Accept", accept);
  if (!isGet && !all.has("Content-Type")) all.set("Content-Type", "application/x-www-form-urlencoded; charset=UTF-8");
  for (const [name, value] of all) xhr.setRequestHeader(name, value);
  return isGet ? null : form;
}

declare global {
  interface VekTypes {
    "vek.ui.model.ClientModel": ClientModel;
  }
}

export default ClientModel;
