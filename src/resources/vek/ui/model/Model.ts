import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import type Message from "vek/ui/core/message/Message";
import MessageProcessor, { type MessagesByTarget } from "vek/ui/core/message/MessageProcessor";
import type Binding from "./Binding";
import BindingMode from "./BindingMode";
import BindingRegistry from "./BindingRegistry";
import Context from "./Context";
import type ContextBinding from "./ContextBinding";
import eventAccessors from "./eventAccessors";
import type ListBinding from "./ListBinding";
import type PropertyBinding from "./PropertyBinding";
import type TreeBinding from "./TreeBinding";
import type { Filters, MaybeContext, Sorters, Value, Values } from "./types";

/** What users have entered is given up: what a model holds at some paths, and what fields have refused there. */
export interface Discard {
  model: Model;
  /** Whether the value at the path is among it. */
  concerns(path: string, context: MaybeContext): boolean;
}

/** The keys of the entities that changed, for models that can tell; without them anything may have changed. */
export type ChangedKeys = Record<string, unknown>;

interface Model extends Declared<typeof Model> {
  oData: Value;
  bDestroyed: boolean;
  /** The registered bindings, in the order of their registration. */
  readonly aBindings: readonly Binding[];
  mContexts: Record<string, Context>;
  iSizeLimit: number;
  sDefaultBindingMode: BindingMode;
  mSupportedBindingModes: Partial<Record<string, boolean>>;
  bLegacySyntax: boolean;
  sUpdateTimer?: number;
  mMessages?: MessagesByTarget;
  _oBindings: BindingRegistry;
  _mPendingChangedKeys?: ChangedKeys;

  bindProperty(path: string, context?: MaybeContext, parameters?: Values): PropertyBinding;
  bindList(
    path: string,
    context?: MaybeContext,
    sorters?: Sorters,
    filters?: Filters,
    parameters?: Values,
  ): ListBinding;
  bindTree(
    path: string,
    context?: MaybeContext,
    filters?: Filters,
    parameters?: Values,
    sorters?: Sorters,
  ): TreeBinding;
  bindContext(path: string, context?: MaybeContext, parameters?: Values): ContextBinding;
  createBindingContext(
    path: string,
    context?: Value,
    parameters?: Value,
    callback?: Value,
    reload?: boolean,
  ): MaybeContext;
  destroyBindingContext(context: Context): void;
  getProperty(path: string, context?: MaybeContext, parameters?: Value): Value;
  isList(path: string, context?: MaybeContext): boolean;
  _handleLocalizationChange?(): void;
}

const M_EVENTS = {
  ParseError: "parseError",
  RequestFailed: "requestFailed",
  RequestSent: "requestSent",
  RequestCompleted: "requestCompleted",
  PropertyChange: "propertyChange",
};

const PUBLIC_METHODS = [
  ...["bindProperty", "bindList", "bindTree", "bindContext", "createBindingContext", "destroyBindingContext"],
  ...["getProperty", "getDefaultBindingMode", "setDefaultBindingMode", "isBindingModeSupported"],
  ...Object.keys(M_EVENTS).flatMap((name) => [`attach${name}`, `detach${name}`]),
  ...["setSizeLimit", "refresh", "isList", "getObject"],
];

/** The base of all models: keeps the bindings and contexts, resolves paths and has the bindings check for changes. */
const Model = Object.assign(
  defineClass("vek.ui.model.Model").extends(
    MessageProcessor,
    { abstract: true, publicMethods: PUBLIC_METHODS },
    {
      constructor: function (this: Model) {
        MessageProcessor.call(this);
        this.oData = {};
        this.bDestroyed = false;
        this._oBindings = new BindingRegistry();
        this.mContexts = {};
        this.iSizeLimit = 100;
        this.sDefaultBindingMode = BindingMode.TwoWay;
        this.mSupportedBindingModes = { OneWay: true, TwoWay: true, OneTime: true };
        this.bLegacySyntax = false;
        this.sUpdateTimer = undefined;
      },

      ...eventAccessors(M_EVENTS),

      getInterface(): Value {
        return this;
      },

      getDefaultBindingMode(): BindingMode {
        return this.sDefaultBindingMode;
      },

      setDefaultBindingMode<This extends Model>(this: This, mode: string): This {
        if (!this.isBindingModeSupported(mode)) throw new Error(`Binding mode ${mode} is not supported by this model.`);
        this.sDefaultBindingMode = mode as BindingMode;
        return this;
      },

      isBindingModeSupported(mode: string): boolean {
        return this.mSupportedBindingModes[mode] === true;
      },

      /** With legacy syntax a relative path without a context starts at the root. */
      setLegacySyntax(legacy: boolean): void {
        this.bLegacySyntax = legacy;
      },

      isLegacySyntax(): boolean {
        return this.bLegacySyntax;
      },

      /** How many entries a list hands out to a caller that names no length. */
      setSizeLimit(limit: number): void {
        this.iSizeLimit = limit;
      },

      getObject(path: string, context?: MaybeContext, parameters?: Value): Value {
        return this.getProperty(path, context, parameters);
      },

      getOriginalProperty(path: string, context?: MaybeContext): Value {
        return this.getProperty(path, context);
      },

      isLaundering(_path: string, _context?: MaybeContext): boolean {
        return false;
      },

      getMetaModel(): Value {
        return undefined;
      },

      /** The one context object of an absolute path. */
      getContext(path: string): Context {
        if (path[0] !== "/") throw new Error(`Path ${path} must start with a / `);
        this.mContexts[path] ??= new Context(this, path);
        return this.mContexts[path];
      },

      /** The context for what is at a path now. Where contexts stand for records, another record has another one. */
      contextOf(path: string, context?: MaybeContext): MaybeContext {
        const resolved = this.resolve(path, context);
        return resolved ? this.getContext(resolved) : null;
      },

      /** Names the record that a context stands for: two contexts with the same key stand for the same one. */
      keyOf(context: Context): unknown {
        return context;
      },

      /** What users know a record's key by. Empty where the model knows no keys, or they would tell nobody anything. */
      _nameByKey(_context: Context): string {
        return "";
      },

      /** The absolute path, or nothing for a relative path that has no context. */
      resolve(path: string | undefined, context?: MaybeContext): string | undefined {
        let resolved = path;
        if (context && !path) {
          resolved = context.getPath();
        } else if (typeof path === "string" && path[0] !== "/") {
          if (!context) return this.isLegacySyntax() ? this.resolve(`/${path}`) : undefined;
          const base = context.getPath();
          resolved = base.endsWith("/") ? base + path : `${base}/${path}`;
        }
        return resolved && resolved !== "/" && resolved.endsWith("/") ? resolved.slice(0, -1) : resolved;
      },

      addBinding(binding: Binding): void {
        this._oBindings.add(binding);
      },

      removeBinding(binding: Binding): void {
        this._oBindings.remove(binding);
      },

      refresh(force?: boolean): void {
        this.checkUpdate(force);
        if (force) this.fireMessageChange({ oldMessages: this.mMessages });
      },

      /** Has all bindings look for changes. Asynchronous calls made before the check runs share it. */
      checkUpdate(force?: boolean, async?: boolean, changedKeys?: ChangedKeys): void {
        const pending = this.sUpdateTimer ? this._mPendingChangedKeys : {};
        const keys = pending && changedKeys && Object.assign(pending, changedKeys);
        if (async) {
          this._mPendingChangedKeys = keys;
          this.sUpdateTimer ||= setTimeout(() => this.checkUpdate(force, false, this._mPendingChangedKeys));
          return;
        }
        cancelCheck(this);
        this._oBindings.askEach((binding) => binding.checkUpdate(force, keys));
      },

      /** Whether users would lose edits with the model. Those that have been sent are carried through. */
      _hasUnsentChanges(): boolean {
        return false;
      },

      /** For models that can give changes up, once these are. */
      _reportDiscard(concerns: Discard["concerns"]): void {
        Model.discards.fireEvent("discard", { model: this, concerns } satisfies Discard);
      },

      setMessages(messages?: MessagesByTarget | null): void {
        this.mMessages = messages ?? {};
        this.checkMessages();
      },

      getMessagesByPath(path: string): Message[] | undefined {
        return this.mMessages && (this.mMessages[path] ?? []);
      },

      checkMessages(): void {
        this._oBindings.askEach((binding) => binding.checkDataState?.());
      },

      destroy(): void {
        this.oData = {};
        this._oBindings = new BindingRegistry();
        // What the application's service said means nothing to the next application.
        const messages = Object.values(this.mMessages ?? {}).flat();
        this.fireMessageChange({ oldMessages: messages.filter(({ persistent }) => !persistent) });
        MessageProcessor.prototype.destroy.call(this);
        this.mContexts = {};
        cancelCheck(this);
        this.bDestroyed = true;
        Model.prototype._reportDiscard.call(this, () => true);
      },
    },
  ),
  {
    M_EVENTS,
    /** Fires "discard" for every model. */
    discards: new EventProvider(),
  },
);

Object.defineProperty(Model.prototype, "aBindings", {
  get(this: Model) {
    return this._oBindings.list();
  },
});

function cancelCheck(model: Model): void {
  clearTimeout(model.sUpdateTimer);
  model.sUpdateTimer = undefined;
  model._mPendingChangedKeys = undefined;
}

declare global {
  interface VekTypes {
    "vek.ui.model.Model": Model;
  }
}

export default Model;
