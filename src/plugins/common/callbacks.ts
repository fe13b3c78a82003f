export type Success<Value = unknown> = (value: Value) => void;
export type Failure = (error?: unknown) => void;

export const ignore = (): void => {};

/** The outcome of an operation that takes a success and an error callback. */
export const ask = <Value = unknown>(start: (success: Success<Value>, error: Failure) => void): Promise<Value> =>
  new Promise(start);

/** Hands an outcome to callbacks. What the success callback throws does not reach the error callback. */
export function answer<Value>(outcome: Promise<Value>, success?: Success<Value> | null, error?: Failure | null): void {
  outcome.then(success ?? ignore, error ?? ignore);
}

/** For `catch`: fails with another reason. */
export const failWith = (reason: unknown) => (): never => {
  throw reason;
};
