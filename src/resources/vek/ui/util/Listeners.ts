import isolate from "./isolate";

/** Functions, each with the object that it runs on, for services that stand below the class system. */
class Listeners<Values extends unknown[] = []> {
  private entries: { handler: (...values: Values) => void; listener: unknown }[] = [];

  get size(): number {
    return this.entries.length;
  }

  add(handler: (...values: Values) => void, listener?: unknown): void {
    this.entries = [...this.entries, { handler, listener: listener ?? undefined }];
  }

  remove(handler: (...values: Values) => void, listener?: unknown): void {
    this.entries = this.entries.filter(
      (entry) => entry.handler !== handler || entry.listener !== (listener ?? undefined),
    );
  }

  /** Calls those that were there at the start and have not been removed meanwhile. One that fails is told of. */
  call(...values: Values): void {
    const entries = this.entries;
    for (const entry of entries) {
      if (entries !== this.entries && !this.entries.includes(entry)) continue;
      isolate(() => entry.handler.apply(entry.listener, values));
    }
  }
}

export default Listeners;
