/** The pending timers of one owner. Starting a timer replaces the one of the same name. */
export default class Timers {
  private readonly pending = new Map<string, number>();

  /** @returns The browser's id of the timer. */
  start(name: string, milliseconds: number, run: () => void): number {
    this.cancel(name);
    const id = window.setTimeout(() => {
      this.pending.delete(name);
      run();
    }, milliseconds);
    this.pending.set(name, id);
    return id;
  }

  isPending(name: string): boolean {
    return this.pending.has(name);
  }

  cancel(name: string): void {
    clearTimeout(this.pending.get(name));
    this.pending.delete(name);
  }

  cancelAll(): void {
    for (const name of this.pending.keys()) this.cancel(name);
  }
}
