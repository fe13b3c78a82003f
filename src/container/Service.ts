import type { NativeCalls } from "./calls";

/** The page's two callbacks, for an action that answers more than once. */
export interface Caller<Result> {
  send(result: Result): void;
  fail(error: unknown): void;
}

/** Returned by an action that keeps its caller (`this`) to answer later. */
export const KEEP_OPEN = Symbol("keep open");

type Action<Call> = Call extends { args: infer Args extends unknown[]; result: infer Result }
  ? (this: Caller<Result>, ...args: Args) => Result | typeof KEEP_OPEN | Promise<Result | typeof KEEP_OPEN>
  : never;

export type Actions<Name extends keyof NativeCalls> = {
  [Key in keyof NativeCalls[Name]]: Action<NativeCalls[Name][Key]>;
};

/** The stand-in for one native service. */
export interface Service<Name extends keyof NativeCalls> {
  actions: Actions<Name>;
  /** Puts a failure that is no refusal into the form of the service's errors. By default it is its message. */
  describe?(error: Error): unknown;
}

/** A failure that the page expects; `reason` reaches its error callback as it is. */
export class Refusal<Reason = unknown> extends Error {
  constructor(readonly reason: Reason) {
    super(JSON.stringify(reason));
  }
}

export class UnknownAction extends Error {}
