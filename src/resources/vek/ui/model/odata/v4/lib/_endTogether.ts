import type { QueuedRequest } from "./_Requestor";

/** At once: the answers to the requests behind them are newer, and must be taken later. */
export default function endTogether(request: QueuedRequest, merged: QueuedRequest): void {
  const { $resolve, $reject } = request;
  request.$resolve = (value) => {
    $resolve(value);
    merged.$resolve(value);
  };
  request.$reject = (error) => {
    $reject(error);
    merged.$reject(error);
  };
}
