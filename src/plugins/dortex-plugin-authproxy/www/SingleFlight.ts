import type { FlowError } from "../../common/signOn";
import type { Callback } from "./records";

interface Caller<Result extends unknown[]> {
  success?: ((...result: Result) => void) | null;
  error?: Callback<FlowError>;
}

/** One run of a flow at a time: who comes while it is open gets its outcome, in the order of arrival. */
export default class SingleFlight<Result extends unknown[] = []> {
  private isOpen = false;
  private waiting: Caller<Result>[] = [];

  /** `start` is called only when no run is open. The first outcome that it reports counts. */
  join(
    caller: Caller<Result>,
    start: (succeed: (...result: Result) => void, fail: (error: FlowError) => void) => void,
  ): void {
    if (this.isOpen) {
      this.waiting.push(caller);
      return;
    }
    this.isOpen = true;
    let hasEnded = false;
    const end = (tell: (caller: Caller<Result>) => void) => {
      if (hasEnded) return;
      hasEnded = true;
      // Still open: a call from the first caller's callback gets this outcome instead of a new window.
      isolate(() => tell(caller));
      this.isOpen = false;
      for (const other of this.waiting.splice(0)) isolate(() => tell(other));
    };
    const fail = (failure: FlowError) => end(({ error }) => error?.(failure));
    try {
      start((...result) => end(({ success }) => success?.(...result)), fail);
    } catch (error) {
      // A window that can't be opened must not leave the run open for good.
      fail({ message: (error as Error).message });
    }
  }
}

/** One caller's failing callback does not keep the outcome from the others. */
function isolate(callback: () => void): void {
  try {
    callback();
  } catch (error) {
    reportError(error);
  }
}
