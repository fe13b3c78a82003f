import isolate from "./isolate";
import Timers from "./Timers";

/** What a lifetime can release: a function to call, an observer, or an object of the framework. */
export type Releasable = (() => unknown) | { disconnect(): unknown } | { destroy(): unknown };

type Events = HTMLElementEventMap & DocumentEventMap & WindowEventMap;

/** One for all: making the exception is most of what an end costs. */
const ENDED = new DOMException("The lifetime has ended", "AbortError");

/** The listeners, timers and helpers of one owner. `end` releases them all, and nothing starts after it. */
export default class Lifetime extends Timers {
  private readonly controller = new AbortController();
  private readonly frames = new Map<string, number>();
  private readonly parts = new Map<string, Lifetime>();
  private readonly owned: Releasable[] = [];

  get signal(): AbortSignal {
    return this.controller.signal;
  }

  get hasEnded(): boolean {
    return this.signal.aborted;
  }

  /** @returns The function that stops the listening before the end. */
  listen<Type extends string>(
    target: EventTarget,
    type: Type,
    handler: (event: Type extends keyof Events ? Events[Type] : Event) => unknown,
    options?: Omit<AddEventListenerOptions, "signal">,
  ): () => void {
    target.addEventListener(type, handler as EventListener, { ...options, signal: this.signal });
    return () => target.removeEventListener(type, handler as EventListener, options);
  }

  override start(name: string, milliseconds: number, run: () => void): number {
    return this.hasEnded ? 0 : super.start(name, milliseconds, run);
  }

  /** Runs before the next paint. Frames and timers share their names: a new one replaces the former. */
  frame(name: string, run: (time: number) => void): void {
    if (this.hasEnded) return;
    this.cancel(name);
    const id = requestAnimationFrame((time) => {
      this.frames.delete(name);
      run(time);
    });
    this.frames.set(name, id);
  }

  override isPending(name: string): boolean {
    return this.frames.has(name) || super.isPending(name);
  }

  override cancel(name: string): void {
    const id = this.frames.get(name);
    if (id !== undefined) cancelAnimationFrame(id);
    this.frames.delete(name);
    super.cancel(name);
  }

  override cancelAll(): void {
    for (const name of this.frames.keys()) this.cancel(name);
    super.cancelAll();
  }

  /** Releases the thing at the end, or at once if that has passed. */
  own<Thing extends Releasable>(thing: Thing): Thing {
    if (this.hasEnded) release(thing);
    else this.owned.push(thing);
    return thing;
  }

  /** A shorter lifetime within this one, for a gesture or a drawing. The former one of that name ends. */
  renew(name: string): Lifetime {
    this.parts.get(name)?.end();
    const part = new Lifetime();
    if (this.hasEnded) part.end();
    else this.parts.set(name, part);
    return part;
  }

  /** What was owned last is released first. */
  end(): void {
    if (this.hasEnded) return;
    this.controller.abort(ENDED);
    this.cancelAll();
    for (const part of this.parts.values()) part.end();
    this.parts.clear();
    for (const thing of this.owned.splice(0).reverse()) isolate(() => release(thing));
  }
}

function release(thing: Releasable): void {
  if (typeof thing === "function") thing();
  else if ("destroy" in thing) thing.destroy();
  else thing.disconnect();
}
