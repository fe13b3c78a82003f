/** What a binding awaits from its service. */
export default class Arrival {
  private openReads = 0;
  /** Why the last read has brought nothing. */
  failure?: object;
  private tellEnd: (() => void)[] = [];

  get isOpen(): boolean {
    return this.openReads > 0;
  }

  /** Fulfilled once nothing is on its way any more. */
  whenOver(): Promise<void> {
    return this.isOpen ? new Promise((resolve) => this.tellEnd.push(resolve)) : Promise.resolve();
  }

  begin(): void {
    this.openReads++;
  }

  /** @param answer None if the service wasn't asked after all. */
  end(answer?: { error?: object }): void {
    if (answer) this.failure = answer.error;
    this.openReads = Math.max(this.openReads - 1, 0);
    if (!this.tellEnd.length) return;
    // A read that is given up ends just before the next one begins.
    queueMicrotask(() => {
      if (!this.isOpen) for (const tell of this.tellEnd.splice(0)) tell();
    });
  }
}
