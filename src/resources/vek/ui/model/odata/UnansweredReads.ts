import Lifetime from "vek/ui/util/Lifetime";
import onReturn from "vek/ui/util/onReturn";

/** The shortest time from one repetition to the next, in milliseconds. */
const PAUSE = 5000;

/** The status without any answer, and those of gateways that don't reach the service. */
const UNANSWERED = new Set([0, 502, 503, 504]);

/**
 * What could not be read, since the service could not be reached: in a tunnel, or while a gateway restarts. It is read
 * again once the browser is back on the network, the user comes back to the page, or the service has answered anybody else.
 */
export default class UnansweredReads {
  private readonly repetitions = new Map<object, () => unknown>();
  private readonly lifetime = new Lifetime();
  private lastTime = -PAUSE;

  /** Whether a read has failed since nobody could reach the service. One that was given up has the status 0. */
  static isMeant(failure?: { statusCode?: number | string }): boolean {
    return failure !== undefined && failure.statusCode !== 0 && UNANSWERED.has(Number(failure.statusCode ?? 0));
  }

  /**
   * @param reader The list, or whatever has asked. It is repeated once.
   * @param status Of the failure, if a request has failed. What the service itself has refused is not repeated.
   */
  note(reader: object, status: number | string | undefined, repeat: () => unknown): void {
    if (!UNANSWERED.has(Number(status))) return;
    // Only while there is something to repeat, or the page would keep each model that an app has dropped.
    if (!this.repetitions.size) onReturn(this.lifetime.renew("waiting"), () => this.repeat());
    this.repetitions.set(reader, repeat);
  }

  /** It has an answer, or wants none any more. */
  forget(reader: object): void {
    if (this.repetitions.delete(reader) && !this.repetitions.size) this.lifetime.renew("waiting");
  }

  noteAnswer(): void {
    if (!this.repetitions.size || this.lifetime.isPending("repeat")) return;
    const pause = this.lastTime + PAUSE - performance.now();
    this.lifetime.start("repeat", Math.max(0, pause), () => this.repeat());
  }

  private repeat(): void {
    this.lastTime = performance.now();
    for (const [reader, repeat] of [...this.repetitions]) {
      this.forget(reader);
      repeat();
    }
  }

  destroy(): void {
    this.lifetime.end();
  }
}
