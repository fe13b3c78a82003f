/** The listeners of one event. A listener counts once, and one that fails does not keep the event from the others. */
export class Channel<Args extends unknown[]> {
  private readonly listeners = new Set<(...args: Args) => void>();

  subscribe(listener: (...args: Args) => void): void {
    if (typeof listener !== "function") throw new TypeError("A listener must be a function");
    this.listeners.add(listener);
  }

  unsubscribe(listener: (...args: Args) => void): void {
    this.listeners.delete(listener);
  }

  get hasListeners(): boolean {
    return this.listeners.size > 0;
  }

  fire(...args: Args): void {
    for (const listener of [...this.listeners]) {
      try {
        listener(...args);
      } catch (error) {
        reportError(error);
      }
    }
  }
}
