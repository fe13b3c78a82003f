interface Timer {
  due: number;
  interval?: number;
  call: () => void;
}

const real = { setTimeout, clearTimeout, setInterval, clearInterval, requestAnimationFrame, cancelAnimationFrame };
const { clearTimeout: stopReal, setTimeout: startReal } = window;
const timers = new Map<number, Timer>();
const realStamp = Object.getOwnPropertyDescriptor(Event.prototype, "timeStamp") as PropertyDescriptor;
const stamps = new WeakMap<Event, number>();
/** By when a press comes, it can be a part of the one before. */
const stamp: PropertyDescriptor = {
  ...realStamp,
  get(this: Event) {
    if (!stamps.has(this)) stamps.set(this, performance.now());
    return stamps.get(this);
  },
};
let now = 0;
/** What `performance.now()` is ahead of that. */
let lead = 0;
let lastId = 1e9;

/** Has all promises go on that can. The browser gets no turn to paint, which would take most of the time. */
async function settle(): Promise<void> {
  for (let count = 0; count < 100; count++) await undefined;
}

function start(call: unknown, delay = 0, interval?: number, values: unknown[] = []): number {
  timers.set(++lastId, {
    due: now + Math.max(delay, 1),
    interval,
    call: () => (call as (...args: unknown[]) => void)(...values),
  });
  return lastId;
}

/** The page's time, which stands still but for `pass`: a walk takes no longer than its work, and always the same way. */
const clock = {
  start(): void {
    // The last walk may have ended in the future.
    lead = Math.max(lead, performance.now() - now);
    performance.now = () => lead + now;
    Object.defineProperty(Event.prototype, "timeStamp", stamp);
    const stop = (id?: number) => (timers.delete(id as number) ? undefined : stopReal(id));
    Object.assign(globalThis, {
      setTimeout: (call: unknown, delay?: number, ...values: unknown[]) => start(call, delay, undefined, values),
      setInterval: (call: unknown, delay = 0, ...values: unknown[]) => start(call, delay, Math.max(delay, 1), values),
      requestAnimationFrame: (call: (time: number) => void) => start(() => call(now), 16),
      clearTimeout: stop,
      clearInterval: stop,
      cancelAnimationFrame: stop,
    });
  },

  /** What is still due goes on in real time. */
  stop(): void {
    Object.assign(globalThis, real);
    Reflect.deleteProperty(performance, "now");
    Object.defineProperty(Event.prototype, "timeStamp", realStamp);
    for (const { call, due, interval } of timers.values()) {
      if (interval === undefined) startReal(call, due - now);
    }
    timers.clear();
  },

  /** Lets the page work for so many milliseconds. */
  async pass(duration: number): Promise<void> {
    const end = now + duration;
    for (;;) {
      await settle();
      let next: [number, Timer] | undefined;
      for (const entry of timers) if (entry[1].due <= end && !(next && next[1].due <= entry[1].due)) next = entry;
      if (!next) break;
      const [id, timer] = next;
      now = timer.due;
      if (timer.interval) timer.due += timer.interval;
      else timers.delete(id);
      timer.call();
    }
    now = end;
  },
};

export default clock;
