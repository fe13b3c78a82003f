/**
 * A question that its user may put off until the next start. The answer lies in the session storage, since the launchpad's
 * page logs on again.
 */
export default class Question {
  private isOpen = false;

  constructor(private readonly key: string) {
    if (container.isStartPage()) this.reopen();
  }

  get isPutOff(): boolean {
    return sessionStorage.getItem(this.key) !== null;
  }

  /** False if it has been put off, or is waiting for its answer already. */
  begin(): boolean {
    if (this.isOpen || this.isPutOff) return false;
    this.isOpen = true;
    return true;
  }

  end(): void {
    this.isOpen = false;
  }

  putOff(): void {
    this.end();
    try {
      sessionStorage.setItem(this.key, "true");
    } catch {
      // Where the storage is full, the question comes back.
    }
  }

  reopen(): void {
    sessionStorage.removeItem(this.key);
  }
}
