import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import script from "vek.util.script";
import EventBus from "./EventBus";

const TICK = "vekUiIntervalTrigger-event";

interface IntervalTrigger extends Declared<typeof IntervalTrigger> {
  _oEventBus?: EventBus;
  _delayedCallId?: number;
  _iInterval: number;
}

/** One repeating timer for many listeners, which rests while it has none. */
const IntervalTrigger = defineClass("vek.ui.core.IntervalTrigger").extends(
  BaseObject,
  {},
  {
    constructor: function (this: IntervalTrigger, interval?: number) {
      BaseObject.call(this);
      this._oEventBus = new EventBus();
      this._iInterval = interval ?? 0;
    },

    /** In milliseconds; 0 stops the calls. A new interval calls all listeners at once. */
    setInterval(interval: number): void {
      if (interval === this._iInterval) return;
      this._iInterval = interval;
      this._trigger();
    },

    /** Calls all listeners at once, and starts the period anew. */
    addListener(handler: () => void, listener?: unknown): void {
      this._oEventBus?.subscribe(TICK, handler, listener);
      this._trigger();
    },

    removeListener(handler: () => void, listener?: unknown): void {
      this._oEventBus?.unsubscribe(TICK, handler, listener);
    },

    _trigger(): void {
      script.clearDelayedCall(this._delayedCallId);
      if (this._iInterval <= 0 || !this._oEventBus?.hasSubscribers(TICK)) return;
      // First, so that a listener that throws does not stop the timer, and one that restarts it does not double it.
      this._delayedCallId = script.delayedCall(this._iInterval, this, "_trigger");
      this._oEventBus.publish(TICK);
    },

    getInterface(): IntervalTrigger {
      return this;
    },

    destroy(): void {
      BaseObject.prototype.destroy.call(this);
      script.clearDelayedCall(this._delayedCallId);
      this._oEventBus?.destroy();
      this._oEventBus = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.IntervalTrigger": IntervalTrigger;
  }
}

export default IntervalTrigger;
