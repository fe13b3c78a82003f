import type Lifetime from "./Lifetime";
import onReturn from "./onReturn";

/** In milliseconds. */
const LONGEST_PAUSE = 60_000;

/** Repeats what has failed for want of the network, once that is back: a browser may not know of it. */
export default class Retries {
  private waiting?: Lifetime;
  private pause: number;

  /** @param firstPause In milliseconds. Each is twice as long as the one before. */
  constructor(
    private readonly lifetime: Lifetime,
    private readonly attempt: () => void,
    private readonly firstPause = 5000,
  ) {
    this.pause = firstPause;
  }

  /** To be called after each attempt that has failed. */
  begin(): void {
    if (this.waiting?.isPending("attempt")) return;
    this.waiting = this.lifetime.renew("retries");
    onReturn(this.waiting, this.attempt);
    this.waiting.start("attempt", this.pause, this.attempt);
    this.pause = Math.min(2 * this.pause, LONGEST_PAUSE);
  }

  end(): void {
    this.waiting?.end();
    this.pause = this.firstPause;
  }
}
