import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import Listeners from "vek/ui/util/Listeners";

// biome-ignore lint/suspicious/noExplicitAny: publisher and subscriber agree on the data.
export type Subscriber = (channel: string, event: string, data: any) => void;
type Subscription = [event: string, subscriber: Subscriber, listener?: unknown];
/** Without a channel, the default one. */
type SubscribeArguments = Subscription | [channel: string | null | undefined, ...Subscription];

interface EventBus extends Declared<typeof EventBus> {
  _subscribers: Map<string, Listeners<Parameters<Subscriber>>>;
}

const keyOf = (channel: string | null | undefined, event: string) => `${channel ?? ""}\n${event}`;

function read(given: SubscribeArguments): [key: string, Subscriber, listener: unknown] {
  const [channel, event, subscriber, listener] = typeof given[1] === "function" ? [null, ...given] : given;
  return [keyOf(channel as string | null, event as string), subscriber as Subscriber, listener];
}

/** Carries events, by channel and name, between parts of an app that don't know each other. */
const EventBus = defineClass("vek.ui.core.EventBus").extends(
  BaseObject,
  {},
  {
    constructor: function (this: EventBus) {
      BaseObject.call(this);
      this._subscribers = new Map();
    },

    subscribe(...given: SubscribeArguments): EventBus {
      const [key, subscriber, listener] = read(given);
      if (!this._subscribers.has(key)) this._subscribers.set(key, new Listeners());
      this._subscribers.get(key)?.add(subscriber, listener);
      return this;
    },

    unsubscribe(...given: SubscribeArguments): EventBus {
      const [key, subscriber, listener] = read(given);
      this._subscribers.get(key)?.remove(subscriber, listener);
      if (!this._subscribers.get(key)?.size) this._subscribers.delete(key);
      return this;
    },

    publish(...given: [event: string, data?: object] | [channel: string | null, event: string, data?: unknown]): void {
      const [channel, event, data] = typeof given[1] === "string" ? given : [null, ...given];
      const subscribers = this._subscribers.get(keyOf(channel, event as string));
      subscribers?.call(channel as string, event as string, data ?? {});
    },

    hasSubscribers(event: string, channel?: string): boolean {
      return this._subscribers.has(keyOf(channel, event));
    },

    getInterface(): EventBus {
      return this;
    },

    destroy(): void {
      this._subscribers.clear();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.EventBus": EventBus;
  }
}

export default EventBus;
