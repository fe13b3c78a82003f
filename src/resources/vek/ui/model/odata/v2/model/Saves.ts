import sentChanges from "../../../sentChanges";

/** Who waits longer for an answer has to reckon with a change that is lost. In milliseconds. */
const PATIENCE = 10_000;

/** What the application has sent, each from its call until it has ended. A destroyed model works on as long. */
export default class Saves {
  /** Since when, by `performance.now()`. */
  private readonly open = new Map<Promise<unknown>, number>();

  follow(end: Promise<unknown>): void {
    const forget = () => this.open.delete(end);
    this.open.set(end, performance.now());
    end.then(forget, forget);
    sentChanges.follow(end);
  }

  get areOverdue(): boolean {
    return [...this.open.values()].some((since) => performance.now() - since > PATIENCE);
  }

  /** Also of those that begin meanwhile; nothing if there are none. */
  get ended(): Promise<void> | undefined {
    return this.open.size ? Promise.allSettled(this.open.keys()).then(() => this.ended) : undefined;
  }
}
