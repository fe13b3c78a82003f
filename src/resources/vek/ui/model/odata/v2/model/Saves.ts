import sentChanges from "../../../sentChanges";

/** Who waits longer for an answer has to reckon with a change that is lost. In milliseconds. */
const PATIENCE = 10_000;

/** What the application has sent, each from its call until it has ended. A destroyed model works on as long. */
export default class Saves {
  private readonly open = new Set<Promise<unknown>>();
  readonly overdue = new Set<Promise<unknown>>();

  follow(end: Promise<unknown>): void {
    const timer = setTimeout(() => this.overdue.add(end), PATIENCE);
    const forget = () => {
      clearTimeout(timer);
      this.open.delete(end);
      this.overdue.delete(end);
    };
    this.open.add(end);
    end.then(forget, forget);
    sentChanges.follow(end);
  }

  /** Also of those that begin meanwhile; nothing if there are none. */
  get ended(): Promise<void> | undefined {
    return this.open.size ? Promise.allSettled(this.open).then(() => this.ended) : undefined;
  }
}
