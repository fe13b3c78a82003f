// Voice recording does one thing at a time: the native side has one recorder.
import type { Success } from "../../common/callbacks";

export type OnError = (code: unknown, extra?: unknown) => void;

/** What an operation hands to the app's error callback. */
export class Fault {
  readonly args: [code: unknown, extra?: unknown];

  constructor(...args: [code: unknown, extra?: unknown]) {
    this.args = args;
  }
}

let actionInProgress = false;

/** For `catch`: the code alone. */
export const faultOf = (code: string) => (): never => {
  throw new Fault(code);
};

/** For `catch`: the code, with the cause as its extra. */
export const faultWithCause =
  (code: string) =>
  (cause: unknown): never => {
    throw new Fault(code, cause);
  };

export function refuseWhileBusy(name: string): void {
  if (actionInProgress) throw new Error(`${name}() - An ongoing VoiceRecorder operation is in progress`);
}

/** Throws while another operation runs, and what `start` throws. The callbacks may begin the next one. */
export function perform<Value>(
  name: string,
  success: Success<Value> | null | undefined,
  error: OnError | null | undefined,
  start: () => Promise<Value>,
): void {
  refuseWhileBusy(name);
  const outcome = start();
  actionInProgress = true;
  outcome.then(
    (value) => {
      actionInProgress = false;
      if (typeof success === "function") success(value);
    },
    (failure) => {
      actionInProgress = false;
      const { args } = failure instanceof Fault ? failure : new Fault("unknown_error", failure);
      console.log(`[VoiceRecording][recording] ${name} failed: ${JSON.stringify(args)}`);
      if (typeof error === "function") error(...args);
    },
  );
}
