import type Queue from "../util/Queue";

interface Placed {
  withdraw(reason: Error): void;
  /** Whether a submit has been queued for it. */
  isClaimed: boolean;
}

const outboxes = new WeakMap<Queue, Outbox>();

/**
 * The requests that wait in a deferred group for the submits of one queue. When a submit is cancelled its requests are
 * taken back: their callers are told that they failed, so they must not leave with a later submit.
 */
export default class Outbox {
  private placed: Placed[] = [];

  static of(queue: Queue): Outbox {
    const outbox = outboxes.get(queue) ?? new Outbox(queue);
    outboxes.set(queue, outbox);
    return outbox;
  }

  private constructor(queue: Queue) {
    queue._attachEvent("onQueueFailed", () => this.withdrawClaimed());
  }

  add(withdraw: Placed["withdraw"]): void {
    this.placed.push({ withdraw, isClaimed: false });
  }

  claim(): void {
    for (const request of this.placed) request.isClaimed = true;
  }

  /** All have left. */
  clear(): void {
    this.placed = [];
  }

  withdrawClaimed(): void {
    const claimed = this.placed.filter(({ isClaimed }) => isClaimed);
    this.placed = this.placed.filter(({ isClaimed }) => !isClaimed);
    for (const { withdraw } of claimed) withdraw(new Error("Queue cancellation"));
  }
}
