import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import Arrival from "./Arrival";
import ChangeReason from "./ChangeReason";
import DataState from "./DataState";
import eventAccessors from "./eventAccessors";
import type Model from "./Model";
import type { ChangedKeys } from "./Model";
import type { Handler, MaybeContext, Value, Values } from "./types";

interface Binding extends Declared<typeof Binding> {
  oModel: Model;
  sPath: string;
  oContext: MaybeContext;
  mParameters?: Values;
  bSuspended: boolean;
  bIgnoreSuspend?: boolean;
  /** Made when somebody asks for it or listens to it. */
  oDataState?: DataState;
  /** Made when the binding or somebody else needs it. */
  _oArrival?: Arrival;
  /** The records, and the names of members in any record, whose plain values the binding depends on. */
  _getWatched?(): unknown[];
  /** What keeps the path from leading anywhere, such as a misspelt name; for models that know what there can be. */
  _findFault?(): string | undefined;
  /** Whether the model waits for answers without which nobody can tell. */
  _isModelReading?(): boolean;
}

const DATA_STATE_CHANGE = "AggregatedDataStateChange";

/** The base of all bindings. A binding is known to its model for as long as somebody listens to its changes. */
const Binding = defineClass("vek.ui.model.Binding").extends(
  EventProvider,
  { abstract: true },
  {
    constructor: function (this: Binding, model: Model, path: string, context?: MaybeContext, parameters?: Values) {
      EventProvider.call(this);
      this.oModel = model;
      this.sPath = path;
      this.oContext = context;
      if (parameters) this.mParameters = parameters;
    },

    ...eventAccessors({ Refresh: "refresh", DataRequested: "dataRequested", DataReceived: "dataReceived" }),

    fireDataRequested<This>(this: This, parameters?: Values): This {
      (this as Binding)._getArrival().begin();
      (this as Binding).fireEvent("dataRequested", parameters);
      return this;
    },

    fireDataReceived<This>(this: This, answer?: Values): This {
      (this as Binding)._getArrival().end(answer ?? {});
      (this as Binding).fireEvent("dataReceived", answer);
      return this;
    },

    _getArrival(): Arrival {
      this._oArrival ??= new Arrival();
      return this._oArrival;
    },

    /** Fulfilled once nothing is on its way from a service, be it that it has come or that it has failed. */
    _whenCome(): Promise<void> {
      return this._getArrival().whenOver();
    },

    getModel(): Model {
      return this.oModel;
    },

    getPath(): string {
      return this.sPath;
    },

    getContext(): MaybeContext {
      return this.oContext;
    },

    setContext(context: MaybeContext): void {
      if (this._takeContext(context)) this._fireChange({ reason: ChangeReason.Context });
    },

    /** Stores the context; true if it is another one. */
    _takeContext(context: MaybeContext): boolean {
      if ((context || null) === (this.oContext || null)) return false;
      this.oContext = context;
      return true;
    },

    isRelative(): boolean {
      return this.sPath?.[0] !== "/";
    },

    isResolved(): boolean {
      return !!this._getResolvedPath();
    },

    _findsNothing(): boolean {
      return !this.isResolved();
    },

    _getResolvedPath(): string | undefined {
      return this.oModel.resolve(this.sPath, this.oContext);
    },

    /** The record that the value belongs to: what users type for it must not go to another one. */
    _getRecordKey(): unknown {
      const { oContext: context, oModel: model }: Value = this;
      if (this.isRelative() && !context) return undefined;
      if (model.recordAt) return model.recordAt(this.sPath, context);
      return this.isRelative() ? model.keyOf(context) : model;
    },

    updateRequired(model?: Model): boolean {
      return !!model && this.getModel() === model;
    },

    /** Reports the first state, once the listeners are attached. */
    initialize(): void {
      if (!this.bSuspended) this.checkUpdate(true);
    },

    checkUpdate(force?: boolean, _changedKeys?: ChangedKeys): void {
      if (force && !this._isPaused()) this._fireChange({ reason: ChangeReason.Change });
    },

    refresh(force?: Value): void {
      this.checkUpdate(force);
    },

    suspend(): void {
      this.bSuspended = true;
    },

    resume(): void {
      this.bSuspended = false;
      this.checkUpdate(true);
    },

    isSuspended(): boolean {
      return this.bSuspended;
    },

    _isPaused(): boolean {
      return this.bSuspended && !this.bIgnoreSuspend;
    },

    attachChange(handler: Handler, listener?: object): void {
      this.attachEvent("change", handler, listener);
      this.oModel.addBinding(this);
    },

    detachChange(handler: Handler, listener?: object): void {
      this.detachEvent("change", handler, listener);
      if (!this.hasListeners("change")) this.oModel.removeBinding(this);
    },

    _fireChange(parameters?: Values): void {
      this.fireEvent("change", parameters);
    },

    _fireRefresh(parameters?: Values): void {
      this.fireEvent("refresh", parameters);
    },

    attachEvents(handlers?: Record<string, Handler>): void {
      if (handlers) register(this, "attach", handlers);
    },

    detachEvents(handlers?: Record<string, Handler>): void {
      if (handlers) register(this, "detach", handlers);
    },

    attachAggregatedDataStateChange(handler: Handler, listener?: object): void {
      this.attachEvent(DATA_STATE_CHANGE, handler, listener);
      this.oDataState ??= new DataState();
    },

    detachAggregatedDataStateChange(handler: Handler, listener?: object): void {
      this.detachEvent(DATA_STATE_CHANGE, handler, listener);
    },

    getDataState(): DataState {
      if (!this.oDataState) {
        this.oDataState = new DataState();
        this._updateDataState(this.oDataState);
      }
      return this.oDataState;
    },

    checkDataState(): void {
      const dataState = this.oDataState;
      if (!dataState) return;
      this._updateDataState(dataState);
      if (!dataState.changed()) return;
      this.fireEvent(DATA_STATE_CHANGE, { dataState });
      dataState.changed(false);
    },

    _updateDataState(dataState: DataState): void {
      const path = this._getResolvedPath();
      dataState.setModelMessages(path ? this.oModel.getMessagesByPath(path) : []);
    },

    /** Takes back what the control's validation said about input that is now gone. */
    _dropControlMessages(): void {
      const messages = this.oDataState?.getControlMessages();
      if (!messages?.length) return;
      this.oDataState?.setControlMessages([]);
      messages[0].processor?.fireMessageChange({ oldMessages: messages });
    },

    destroy(): void {
      this.oModel?.removeBinding(this);
      EventProvider.prototype.destroy.call(this);
      this._dropControlMessages();
    },
  },
);

// Most bindings of a list's rows never have their own.
Object.assign(Binding.prototype, {
  mParameters: undefined,
  bSuspended: false,
  oDataState: undefined,
  _oArrival: undefined,
});

function register(binding: Value, verb: string, handlers: Record<string, Handler>): void {
  for (const [name, handler] of Object.entries(handlers)) {
    const operation = verb + name[0].toUpperCase() + name.slice(1);
    if (binding[operation]) binding[operation](handler);
    else binding[`${verb}Event`](name, handler);
  }
}

declare global {
  interface VekTypes {
    "vek.ui.model.Binding": Binding;
  }
}

export default Binding;
