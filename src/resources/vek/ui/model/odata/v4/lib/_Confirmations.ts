import type { Value, Values } from "../../../types";
import changeFacts, { type Change } from "./_changeFacts";
import type { Place } from "./_entities";
import type Requestor from "./_Requestor";

/** When a change was confirmed, and when that had left. */
interface Confirmation {
  at: number;
  leftAt?: number;
}

/** What the service has stored last, for reads that had left before and come later. */
export default class Confirmations {
  /** By data object. */
  private readonly latest = new WeakMap<object, Confirmation>();
  /** By field, for entities whose first read had left before. */
  private readonly stored = new Map<string, { change: Change; confirmation: Confirmation }>();

  constructor(private readonly requestor: Requestor) {}

  note(change: Change, answer?: Values): void {
    const confirmation = this.noteAt(change.traces, answer);
    const field = `${changeFacts.addressOf(change)}/${change.property}`;
    this.stored.set(field, { change: { ...change, traces: [] }, confirmation });
  }

  /** The entity that the places belong to has been changed. */
  noteAt(places: Place[], answer?: Values): Confirmation {
    const confirmation = { at: this.requestor.answeredAt, leftAt: answer && this.requestor.leftAt.get(answer) };
    for (const { owner } of places) this.latest.set(owner, confirmation);
    return confirmation;
  }

  /** Whether what has been read may lack a change that the data object has. */
  isOutdated(fresh: Values, owner: object): boolean {
    return this.isOlder(fresh, this.latest.get(owner));
  }

  /** Changes of any entity that the data, which have just been read, may lack. */
  findMissed(data: Value): Change[] {
    return [...this.stored.values()].flatMap(({ change, confirmation }) =>
      this.isOlder(data, confirmation) ? { ...change, traces: [] } : [],
    );
  }

  /** A read that had left before a change was confirmed may not know of it, unless they travelled together. */
  private isOlder(fresh: Values, confirmation?: Confirmation): boolean {
    const leftAt = this.requestor.leftAt.get(fresh);
    return !!confirmation && leftAt !== undefined && leftAt < confirmation.at && leftAt !== confirmation.leftAt;
  }
}
