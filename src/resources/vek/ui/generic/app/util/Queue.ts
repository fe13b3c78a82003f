// biome-ignore lint/suspicious/noExplicitAny: each event has parameters of its own.
type Handler = (parameters: any) => void;

interface Item {
  eventParameters: unknown;
  /** Lets the job run. */
  open(): void;
  /** Fails the item without running its job. */
  refuse(error: Error): void;
  result: Promise<unknown>;
}

/**
 * Runs jobs one after another. A job that fails cancels all that wait behind it. The events are
 * "beforeQueueItemProcess", "onQueueCompleted" and "onQueueFailed".
 */
export default class Queue {
  private readonly maxLength: number;
  /** The first is the one that runs. */
  private items: Item[] = [];
  private handlers: { name: string; handler: Handler }[] = [];

  constructor(maxLength = Number.POSITIVE_INFINITY) {
    this.maxLength = maxLength;
  }

  enqueue<Result>(job: () => Result | PromiseLike<Result>, eventParameters?: unknown): Promise<Result> {
    if (this.items.length >= this.maxLength) return Promise.reject(new Error(`Queue overflow: ${this.items.length}`));
    let gate!: Pick<Item, "open" | "refuse">;
    const result = new Promise<void>((open, refuse) => {
      gate = { open, refuse };
    }).then(() => job());
    const item = { ...gate, eventParameters, result };
    if (this.items.push(item) === 1) this.start(item);
    // One turn later than the queue itself, so that a caller who tries again finds it idle.
    return result.then((value) => value);
  }

  _attachEvent(name: string, handler: Handler): void {
    if (typeof handler !== "function") throw new Error("Event handler must be a function");
    this.handlers = [...this.handlers, { name, handler }];
  }

  _detachEvent(name: string, handler: Handler): void {
    this.handlers = this.handlers.filter((entry) => entry.name !== name || entry.handler !== handler);
  }

  _fireEvent(name: string, parameters?: unknown): void {
    for (const { name: wanted, handler } of this.handlers) if (wanted === name) handler(parameters);
  }

  /** The callers of waiting items get no answer. */
  destroy(): void {
    this.items = [];
  }

  private start(item: Item): void {
    try {
      this._fireEvent("beforeQueueItemProcess", item.eventParameters);
    } finally {
      item.open();
      item.result.then(
        () => setTimeout(() => this.moveOn(item)),
        () => this.cancel(item),
      );
    }
  }

  private moveOn(finished: Item): void {
    if (this.items[0] !== finished) return;
    this.items.shift();
    if (this.items.length) this.start(this.items[0]);
    else this._fireEvent("onQueueCompleted");
  }

  private cancel(failed: Item): void {
    if (this.items[0] !== failed) return;
    for (const item of this.items.splice(0)) item.refuse(new Error("Queue cancellation"));
    this._fireEvent("onQueueFailed");
  }
}
