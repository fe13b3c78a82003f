import type { Handle, RequestError } from "../../client/records";
import type { Save } from "../../sync/types";
import joinAnswers, { type Callbacks } from "./joinAnswers";
import type { QueuedRequest } from "./records";

/** On which a save leaves. */
export interface Terms extends Callbacks, Partial<Pick<Save, "askedAt" | "isLoose">> {}

/** Sends change sets. */
export type Begin = (sets: QueuedRequest[][], callbacks: Callbacks) => Handle[];

/** Change sets that have been asked for together. Some may have to wait for their turn, but all have one outcome. */
export default class Departure implements Handle {
  readonly completed: Promise<void>;
  private complete = () => {};
  private readonly begun: Handle[] = [];
  private readonly answers: ReturnType<typeof joinAnswers>;
  /** The number of those that have not ended. */
  private open: number;
  private hasFailed = false;
  /** Why some of them have not left. */
  private unsent?: RequestError;
  private isTold = false;
  private isAborted = false;

  constructor(
    private readonly size: number,
    private readonly begin: Begin,
    private readonly callbacks: Callbacks,
  ) {
    this.open = size;
    this.answers = joinAnswers(callbacks);
    this.completed = new Promise((resolve) => {
      this.complete = resolve;
    });
  }

  /** @returns False if all who have asked for them have given up. */
  leave(sets: QueuedRequest[][]): boolean {
    const handles = this.begin(sets, {
      success: (...answer) => {
        this.answers.success(...answer);
        if (sets.length < this.size || handles.length > 1) return;
        this.isTold = true;
        this.callbacks.success?.(...answer);
      },
      error: this.answers.error,
    });
    this.begun.push(...handles);
    if (this.isAborted) this.abort();
    return handles.length > 0;
  }

  /** One of them has ended. */
  note(hasFailed: boolean, unsent?: RequestError): void {
    this.hasFailed ||= hasFailed;
    this.unsent ??= unsent;
    // The heart is still at work.
    if (--this.open === 0) queueMicrotask(() => this.end());
  }

  async end(): Promise<void> {
    // What an application has to read beside its changes.
    if (!this.begun.length) this.leave([]);
    await Promise.all(this.begun.map((handle) => handle.completed));
    // What the service has refused may be stored all the same. Reads are what they are.
    const reason = this.unsent ?? (this.hasFailed || !this.size ? this.answers.refusals[0] : undefined);
    if (reason || !this.isTold) this.answers.tell(reason);
    this.complete();
  }

  abort(): void {
    this.isAborted = true;
    for (const handle of this.begun) handle.abort();
  }
}
