import type Queue from "../util/Queue";

interface Placed {
  /** Hands the request to the model, whose next submit takes it along. */
  place(): void;
  withdraw(reason: Error): void;
  isPlaced: boolean;
  /** The submit that has been queued for it. */
  submit?: object;
}

const outboxes = new WeakMap<Queue, Outbox>();

/**
 * The requests for a deferred group that wait for the submits of one queue. The model gets each when it is its submit's
 * turn: an earlier one would carry it out before the changes and reads that it follows. When a submit is cancelled its
 * requests are taken back: their callers are told that they failed, so they must not leave with a later one.
 */
export default class Outbox {
  private requests: Placed[] = [];
  /** Those that have been queued and not ended. */
  private readonly submits = new Set<object>();

  static of(queue: Queue): Outbox {
    const outbox = outboxes.get(queue) ?? new Outbox(queue);
    outboxes.set(queue, outbox);
    return outbox;
  }

  private constructor(queue: Queue) {
    queue._attachEvent("onQueueFailed", () => this.withdrawClaimed());
  }

  add(place: Placed["place"], withdraw: Placed["withdraw"]): void {
    const isPlaced = !this.submits.size;
    this.requests.push({ place, withdraw, isPlaced });
    if (isPlaced) place();
  }

  /** For a submit that is being queued. */
  claim(): object {
    const submit = {};
    this.submits.add(submit);
    for (const request of this.requests) request.submit ??= submit;
    return submit;
  }

  /** It is the submit's turn. */
  begin(submit: object): void {
    this.place((request) => request.submit === submit);
  }

  /** What no submit has been queued for is the application's to send. */
  end(submit: object): void {
    if (this.submits.delete(submit) && !this.submits.size) this.place((request) => !request.submit);
  }

  private place(isMeant: (request: Placed) => boolean): void {
    for (const request of this.requests.filter((one) => !one.isPlaced && isMeant(one))) {
      request.isPlaced = true;
      request.place();
    }
  }

  /** All that the model has got has left. */
  clear(): void {
    this.requests = this.requests.filter(({ isPlaced }) => !isPlaced);
  }

  withdrawClaimed(): void {
    this.submits.clear();
    const claimed = this.requests.filter(({ submit }) => submit);
    this.requests = this.requests.filter(({ submit }) => !submit);
    for (const { withdraw } of claimed) withdraw(new Error("Queue cancellation"));
  }
}
