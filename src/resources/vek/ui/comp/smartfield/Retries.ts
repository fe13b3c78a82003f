import type Lifetime from "vek/ui/util/Lifetime";

/** In milliseconds. Each pause is twice as long as the one before. */
const FIRST_PAUSE = 5000;
const LONGEST_PAUSE = 60_000;

/** Repeats what has failed for want of the network, once it is back: a browser may not know of that. */
export default class Retries {
  private running?: Lifetime;

  constructor(
    private readonly lifetime: Lifetime,
    private readonly attempt: () => void,
  ) {}

  /** Does nothing if they are under way. */
  begin(): void {
    if (this.running) return;
    this.running = this.lifetime.renew("retries");
    this.running.listen(window, "online", this.attempt);
    this.plan(this.running, FIRST_PAUSE);
  }

  end(): void {
    this.running?.end();
    this.running = undefined;
  }

  private plan(running: Lifetime, pause: number): void {
    running.start("attempt", pause, () => {
      this.plan(running, Math.min(2 * pause, LONGEST_PAUSE));
      this.attempt();
    });
  }
}
