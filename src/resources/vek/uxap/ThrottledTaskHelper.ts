import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import Timers from "vek/ui/util/Timers";

type Task = (...args: never[]) => unknown;

interface ThrottledTask extends Declared<typeof ThrottledTask> {
  _fnTask: Task;
  _iDelay: number;
  _oContext: unknown;
  _oTimers: Timers;
  _oPromise?: Promise<void>;
  _fnSettle?: (hasSucceeded: unknown) => void;
}

/** Runs a function once for a burst of requests. */
const ThrottledTask = defineClass("ThrottledTask").extends(
  BaseObject,
  {},
  {
    constructor: function (this: ThrottledTask, task: Task, delay: number, context?: unknown) {
      BaseObject.call(this);
      this._fnTask = task;
      this._iDelay = delay;
      this._oContext = context;
      this._oTimers = new Timers();
    },

    /** @returns What all requests of the burst share. It is rejected if the task's result is falsy. */
    reSchedule(immediate?: boolean, taskArguments: unknown[] = []): Promise<void> {
      this._oPromise ??= new Promise((resolve, reject) => {
        this._fnSettle = (hasSucceeded) => (hasSucceeded ? resolve() : reject());
      });
      const promise = this._oPromise;
      // Most requesters don't wait for the outcome.
      promise.catch(() => {});
      this._oTimers.cancel("run");
      if (immediate) this._run(taskArguments);
      else this._oTimers.start("run", this._iDelay, () => this._run(taskArguments));
      return promise;
    },

    _run(taskArguments: unknown[]): void {
      const settle = this._fnSettle;
      // First, since the task may ask for another run.
      this._oPromise = this._fnSettle = undefined;
      let result: unknown;
      try {
        result = this._fnTask.apply(this._oContext, taskArguments as never[]);
      } finally {
        settle?.(result);
      }
    },

    destroy(): void {
      this._oTimers.cancelAll();
      this._fnSettle?.(false);
    },
  },
);

declare global {
  interface VekTypes {
    ThrottledTask: ThrottledTask;
  }
}

export default ThrottledTask;
