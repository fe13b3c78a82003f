import type { Failure, Handle, RequestError } from "../../client/records";
import type { Save } from "../../sync/types";
import joinAnswers, { type Callbacks } from "./joinAnswers";
import type { QueuedRequest } from "./records";

/** On which a save leaves. */
export interface Terms extends Callbacks, Partial<Pick<Save, "askedAt" | "isLoose">> {}

/** Sends change sets. */
export type Begin = (sets: QueuedRequest[][], callbacks: Callbacks) => Handle[];

/** How a change set has ended. */
export interface End {
  hasFailed: boolean;
  /** Why it has not left. */
  unsent?: RequestError;
  /** What the service has answered to it, as far as those know who wait for the `$batch`. */
  refusal?: Failure;
}

/** Change sets that have been asked for together. Some may have to wait for their turn, but all have one outcome. */
export default class Departure implements Handle {
  completed = Promise.resolve();
  private readonly begun: Handle[] = [];
  private readonly answers: ReturnType<typeof joinAnswers>;
  private isTold = false;
  isAborted = false;

  constructor(
    private readonly size: number,
    private readonly begin: Begin,
    private readonly callbacks: Callbacks,
  ) {
    this.answers = joinAnswers(callbacks);
  }

  leave(sets: QueuedRequest[][]): void {
    const handles = this.begin(sets, {
      success: (...answer) => {
        this.answers.success(...answer);
        const isAll = sets.length === this.size && sets.flat().every(({ response }) => response);
        if (!isAll || handles.length > 1) return;
        this.isTold = true;
        this.callbacks.success?.(...answer);
      },
      error: this.answers.error,
    });
    this.begun.push(...handles);
    if (this.isAborted) this.abort();
  }

  async end(sets: Promise<End>[]): Promise<void> {
    const ends = sets.length ? await Promise.all(sets) : [];
    // What an application has to read beside its changes.
    if (!this.begun.length) this.leave([]);
    await Promise.all(this.begun.map((handle) => handle.completed));
    for (const { refusal } of ends) if (refusal) this.answers.refuse(refusal);
    // What the service has refused may be stored all the same. Reads are what they are.
    const hasFailed = !ends.length || ends.some((end) => end.hasFailed);
    const reason = ends.find(({ unsent }) => unsent)?.unsent ?? (hasFailed ? this.answers.refusals[0] : undefined);
    if (reason || !this.isTold) this.answers.tell(reason);
  }

  abort(): void {
    this.isAborted = true;
    for (const handle of this.begun) handle.abort();
  }
}
