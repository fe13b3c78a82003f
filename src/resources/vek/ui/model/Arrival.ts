/** What a binding awaits from its service. */
export default class Arrival {
  private openReads = 0;
  /** How often what was asked for has been of no use any more. */
  private turn = 0;
  /** Why the last read has brought nothing. */
  failure?: object;
  private tellEnd: (() => void)[] = [];

  get isOpen(): boolean {
    return this.openReads > 0;
  }

  /** Fulfilled once nothing is on its way any more. */
  whenOver(): Promise<void> {
    return new Promise((resolve) => {
      this.tellEnd.push(resolve);
      this.tellIfOver();
    });
  }

  /** @returns The read's turn, for `end`, where it can outlive that. */
  begin(): number {
    this.openReads++;
    return this.turn;
  }

  /** What is under way is of something else than is asked for from now on. Its answers tell nothing of that. */
  beginAnew(): void {
    this.openReads = 0;
    this.turn++;
    this.tellIfOver();
  }

  /** @param answer None if the service wasn't asked after all. @returns Whether it still counts. */
  end(answer?: { error?: object }, turn = this.turn): boolean {
    if (turn !== this.turn) return false;
    if (answer) this.failure = answer.error;
    this.openReads = Math.max(this.openReads - 1, 0);
    this.tellIfOver();
    return true;
  }

  private tellIfOver(): void {
    if (this.isOpen || !this.tellEnd.length) return;
    // A read that is given up ends just before the next one begins.
    queueMicrotask(() => {
      if (!this.isOpen) for (const tell of this.tellEnd.splice(0)) tell();
    });
  }
}
