import sentChanges from "../../../sentChanges";

/** What the application has sent, each from its call until it has ended. A destroyed model works on as long. */
export default class Saves {
  private readonly open = new Set<Promise<unknown>>();

  follow(end: Promise<unknown>): void {
    const forget = () => this.open.delete(end);
    this.open.add(end);
    end.then(forget, forget);
    sentChanges.follow(end);
  }

  /** Also of those that begin meanwhile; nothing if there are none. */
  get ended(): Promise<void> | undefined {
    return this.open.size ? Promise.allSettled(this.open).then(() => this.ended) : undefined;
  }
}
