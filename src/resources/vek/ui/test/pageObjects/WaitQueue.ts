import LogCollector from "../_LogCollector";

export interface Wait {
  /** Asked again and again. It gives the function to go on with, once the wait is over. */
  poll(): (() => unknown) | undefined;
  /** In seconds. */
  timeout: number;
  errorMessage: string;
  /** For a wait that was in vain. */
  explain(): string[];
}

/** Milliseconds between two polls. */
const INTERVAL = 20;

/** Works off waits one after another. What is added when one is over comes before those that were there already. */
export default class WaitQueue {
  private waiting: Wait[] = [];
  private running: Promise<void> | undefined;

  add(wait: Wait): void {
    this.waiting.push(wait);
  }

  clear(): void {
    this.waiting = [];
  }

  /** Rejects with the first failure, and drops the waits behind it. */
  empty(): Promise<void> {
    this.running ??= this.run().finally(() => {
      this.clear();
      this.running = undefined;
    });
    return this.running;
  }

  private async run(): Promise<void> {
    for (let wait = this.waiting.shift(); wait; wait = this.waiting.shift()) {
      const goOn = await pollUntilOver(wait);
      const later = this.waiting.splice(0);
      await endInTime(goOn(), wait);
      this.waiting.push(...later);
    }
  }
}

/** What follows a wait has as much time again. */
async function endInTime(work: unknown, { timeout, errorMessage }: Wait): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expiry = new Promise((_, reject) => {
    const reason = `${errorMessage} (what followed has not ended within ${timeout} s)`;
    timer = setTimeout(() => reject(new Error(reason)), timeout * 1000);
  });
  await Promise.race([work, expiry]).finally(() => clearTimeout(timer));
}

/** The first poll waits too, so that what the former step has changed is drawn. */
async function pollUntilOver({ poll, timeout, errorMessage, explain }: Wait): Promise<() => unknown> {
  const end = Date.now() + timeout * 1000;
  for (let pause = 0; ; pause = INTERVAL) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    let goOn: (() => unknown) | undefined;
    const reasons = LogCollector.during(() => {
      goOn = poll();
    });
    if (goOn) return goOn;
    if (Date.now() < end) continue;
    throw new Error([`${errorMessage} (waited ${timeout} s)`, ...explain(), ...reasons].join("\n"));
  }
}
