import type { Value } from "../../../types";

type Followed<T> = T | Promise<T> | SyncPromise<T>;

/** A promise whose handlers run at once when its outcome is known, so that cached data needs no waiting. */
export default class SyncPromise<T = Value> {
  private state: "pending" | "fulfilled" | "rejected" = "pending";
  private result: Value = this;
  /** What handlers wait for while the outcome is not known. */
  private source?: Promise<T>;

  /** Follows native promises; any other value, even one with a `then`, is the result. */
  static resolve<T = undefined>(value?: Followed<T>): SyncPromise<T> {
    if (value instanceof SyncPromise) return value;
    const promise = new SyncPromise<T>();
    if (!(value instanceof Promise)) return promise.settle("fulfilled", value);
    promise.source = value;
    value.then(
      (result) => void promise.settle("fulfilled", result),
      (reason) => void promise.settle("rejected", reason),
    );
    return promise;
  }

  static all(members: readonly unknown[]): SyncPromise<Value[]> {
    const promises = Array.from(members, (member) => SyncPromise.resolve(member));
    const rejected = promises.find((promise) => promise.isRejected());
    if (rejected) return rejected as SyncPromise;
    if (promises.every((promise) => promise.isFulfilled())) return SyncPromise.resolve(promises.map((p) => p.result));
    return SyncPromise.resolve(Promise.all(promises.map((promise) => promise.source ?? promise.result)));
  }

  /** A method that gives the result of the named method if it is known; otherwise it throws or gives nothing. */
  static createGetMethod(fetch: string, mustThrow?: boolean) {
    return function (this: Value, ...args: unknown[]): Value {
      const promise: SyncPromise = this[fetch](...args);
      if (promise.isFulfilled()) return promise.getResult();
      if (mustThrow) throw promise.isRejected() ? promise.getResult() : new Error("Result pending");
      return undefined;
    };
  }

  /** A method that gives the outcome of the named method as a native promise. */
  static createRequestMethod(fetch: string) {
    return function (this: Value, ...args: unknown[]): Promise<Value> {
      return Promise.resolve(this[fetch](...args));
    };
  }

  // biome-ignore lint/suspicious/noThenProperty: this is a promise.
  then<A = T, B = never>(
    onFulfilled?: ((value: T) => Followed<A>) | null,
    onRejected?: ((reason: Value) => Followed<B>) | null,
  ): SyncPromise<A | B> {
    if (this.source) return SyncPromise.resolve(this.source.then<Value, Value>(onFulfilled, onRejected));
    const handler = this.isFulfilled() ? onFulfilled : onRejected;
    try {
      return handler ? SyncPromise.resolve<Value>(handler(this.result)) : (this as SyncPromise);
    } catch (error) {
      return new SyncPromise<A | B>().settle("rejected", error);
    }
  }

  catch<B = never>(onRejected: (reason: Value) => Followed<B>): SyncPromise<T | B> {
    return this.then<T, B>(undefined, onRejected);
  }

  /** The value or the reason; the promise itself while it is pending. */
  getResult(): Value {
    return this.result;
  }

  isFulfilled(): boolean {
    return this.state === "fulfilled";
  }

  isRejected(): boolean {
    return this.state === "rejected";
  }

  private settle(state: "fulfilled" | "rejected", result: unknown): this {
    this.state = state;
    this.result = result;
    this.source = undefined;
    return this;
  }
}
