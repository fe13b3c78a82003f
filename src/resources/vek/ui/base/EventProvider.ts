// biome-ignore-all lint/suspicious/noExplicitAny: events carry any parameters and listeners any data.
import defineClass, { type Declared } from "./defineClass";
import Event, { type VekEvent } from "./Event";
import BaseObject from "./Object";

/** "void" spares the checker the result, which often depends on the object that is just being made. */
export type Handler<Values = any, Source = any> = (event: VekEvent<Values, Source>, data?: any) => void;
export type DetachArguments<Values = any, Source = any> = [handler: Handler<Values, Source>, listener?: object | null];
/** The handler runs on the listener, or else on the provider, and gets the data after the event. */
export type AttachArguments<Values = any, Source = any> =
  | DetachArguments<Values, Source>
  | [data: object | string | number | boolean | null | undefined, ...DetachArguments<Values, Source>];

export interface Registration {
  fFunction: Handler;
  oListener: object | undefined;
  oData: unknown;
  bOnce: boolean;
}

interface EventProvider extends Declared<typeof EventProvider> {
  /** By event id. The lists are replaced, never changed: a firing goes through the list that it began with. */
  mEventRegistry: Record<string, readonly Registration[] | undefined>;
}

/** Shared by all that nobody has listened to yet, which most controls are. */
const NO_LISTENERS = Object.freeze({});

/** An object that others can listen to. */
const EventProvider = defineClass("vek.ui.base.EventProvider").extends(
  BaseObject,
  {},
  {
    constructor: function (this: EventProvider) {
      BaseObject.call(this);
      this.mEventRegistry = NO_LISTENERS;
    },

    attachEvent<This extends EventProvider>(this: This, id: string, ...args: AttachArguments): This {
      register(this, id, toRegistration(id, args));
      return this;
    },

    attachEventOnce<This extends EventProvider>(this: This, id: string, ...args: AttachArguments): This {
      register(this, id, { ...toRegistration(id, args), bOnce: true });
      return this;
    },

    detachEvent<This extends EventProvider>(this: This, id: string, handler: Handler, listener?: object | null): This {
      const owner = listener ?? undefined;
      unregister(this, id, ({ fFunction, oListener }) => fFunction === handler && oListener === owner);
      return this;
    },

    hasListeners(id: string): boolean {
      return this.mEventRegistry !== NO_LISTENERS && this.mEventRegistry[id] !== undefined;
    },

    _setListeners(id: string, registrations: readonly Registration[] | undefined): void {
      if (this.mEventRegistry === NO_LISTENERS) this.mEventRegistry = {};
      this.mEventRegistry[id] = registrations;
    },

    /**
     * Listeners don't know each other, and the provider has work to do afterwards: one that fails keeps nobody from theirs.
     * @returns With `allowPreventDefault`, whether the default may go ahead; otherwise the provider.
     */
    fireEvent(id: string, parameters?: object | null, allowPreventDefault?: boolean, enableBubbling?: boolean): any {
      let event: Event | undefined;
      let provider: EventProvider | null | undefined = this;
      while (provider) {
        const registrations = provider.mEventRegistry[id];
        if (registrations) {
          event ??= new Event(id, this, parameters);
          deliver(event, provider, registrations);
        }
        provider = enableBubbling && !event?.bCancelBubble ? provider.getEventingParent() : null;
      }
      return allowPreventDefault ? !event?.bPreventDefault : this;
    },

    /** Where bubbling events go next. */
    getEventingParent(): EventProvider | null | undefined {
      return null;
    },

    toString(): string {
      return `EventProvider ${this.getMetadata().getName()}`;
    },

    destroy(): void {
      this.mEventRegistry = NO_LISTENERS;
    },
  },
);

function toRegistration(id: string, args: any[]): Registration {
  const hasData = typeof args[0] !== "function" && typeof args[1] === "function";
  const [fFunction, listener] = hasData ? args.slice(1) : args;
  if (typeof fFunction !== "function") throw new Error(`The handler for event "${id}" is not a function: ${fFunction}`);
  return { fFunction, oListener: listener ?? undefined, oData: hasData ? args[0] : undefined, bOnce: false };
}

function register(provider: EventProvider, id: string, registration: Registration): void {
  const others = provider.mEventRegistry[id];
  provider._setListeners(id, others ? [...others, registration] : [registration]);
}

/** @returns Whether there was a matching registration. */
function unregister(provider: EventProvider, id: string, matches: (entry: Registration) => boolean): boolean {
  const registry = provider.mEventRegistry;
  const kept = registry[id]?.filter((entry) => !matches(entry));
  if (kept?.length === registry[id]?.length) return false;
  registry[id] = kept?.length ? kept : undefined;
  return true;
}

function deliver(event: Event, provider: EventProvider, registrations: readonly Registration[]): void {
  for (const registration of registrations) {
    // An earlier handler may have fired the event again, and so have used up the one call.
    if (registration.bOnce && !unregister(provider, event.sId, (entry) => entry === registration)) continue;
    try {
      registration.fFunction.call(registration.oListener ?? provider, event, registration.oData);
    } catch (error) {
      reportError(error);
    }
  }
}

declare global {
  interface VekTypes {
    "vek.ui.base.EventProvider": EventProvider;
  }
}

export default EventProvider;
