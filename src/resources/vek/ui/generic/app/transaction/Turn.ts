import type { Values } from "vek/ui/model/types";
import Lifetime from "vek/ui/util/Lifetime";
import type Queue from "../util/Queue";

/** How long all others wait for an answer. In milliseconds. */
const PATIENCE = 10_000;

/** By queue: those that have begun and have no answer yet. */
const underWay = new WeakMap<Queue, Set<Turn>>();

/**
 * A submit's turn in the queue, where one follows the other. Who waits in vain for an answer holds up only what is for the
 * same documents.
 */
export default class Turn {
  /** Until the answer. */
  readonly lifetime = new Lifetime();
  private readonly all: Set<Turn>;
  /** Of the documents that it is for; nothing if it is for all. */
  private roots?: readonly (string | undefined)[];
  private isOverdue = false;
  private end?: Promise<unknown>;

  constructor(private readonly queue: Queue) {
    this.all = underWay.get(queue) ?? new Set();
    underWay.set(queue, this.all);
  }

  async take<Result>(
    work: () => Promise<Result>,
    { listRoots, onOverdue, ...eventParameters }: Values & { listRoots(): Turn["roots"]; onOverdue(): void },
  ): Promise<Result> {
    let result: Promise<Result> | undefined;
    const job = () => {
      this.roots = listRoots();
      const rivals = [...this.all].filter((other) => other.isRivalOf(this));
      result = rivals.length ? Promise.all(rivals.map(({ end }) => end)).then(work) : work();
      this.all.add(this);
      const finish = () => {
        this.all.delete(this);
        this.lifetime.end();
      };
      this.end = result.then(finish, finish);
      const release = (resolve: () => void) => {
        this.isOverdue = true;
        onOverdue();
        resolve();
      };
      const overdue = new Promise<void>((resolve) => this.lifetime.start("wait", PATIENCE, () => release(resolve)));
      return Promise.race([result, overdue]);
    };
    await this.queue.enqueue(job, eventParameters);
    return result as Promise<Result>;
  }

  /** Whether an answer about the document is meant for this submit, where several are under way. */
  concerns(root?: string): boolean {
    const others = [...this.all].filter((other) => other !== this);
    if (root && this.roots?.includes(root)) return true;
    if (root && others.some(({ roots }) => roots?.includes(root))) return false;
    return !this.isOverdue || others.every(({ isOverdue }) => isOverdue);
  }

  private isRivalOf({ roots }: Turn): boolean {
    return !this.roots || !roots || this.roots.some((root) => roots.includes(root));
  }
}
