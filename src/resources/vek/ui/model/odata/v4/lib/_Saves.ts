import sentChanges from "../../../sentChanges";
import type { Value } from "../../../types";
import type Changes from "./_Changes";
import type { Change } from "./_changeFacts";
import Helper from "./_Helper";
import type Requestor from "./_Requestor";

/** What a save had to leave behind. */
export type Unsent = Pick<Change, "property" | "value"> & { url?: string; reason?: Error };

/** The saves under way. Each takes what its group held when the application asked for it, as far as that can be sent. */
export default class Saves {
  private readonly underWay = new Set<{ groupId: string; askedAt: number; ended: Promise<void> }>();

  constructor(
    private readonly requestor: Requestor,
    private readonly changes: Pick<Changes, "conflicts" | "deletions" | "lost" | "open" | "refused" | "withoutAddress">,
  ) {}

  follow(groupId: string, askedAt: number, ended: Promise<void>): void {
    const save = { groupId, askedAt, ended };
    const forget = () => this.underWay.delete(save);
    this.underWay.add(save);
    ended.then(forget, forget);
    sentChanges.follow(ended);
  }

  /** Those of the group, which may have taken what a later one would have. */
  of(groupId: string): Promise<void>[] {
    return [...this.underWay].filter((save) => save.groupId === groupId).map(({ ended }) => ended);
  }

  /**
   * When all edits have an address. While reads are in store, an edit may need one of them, and only a save sends these:
   * who waits before that would wait for ever.
   */
  get whenAddressed(): Promise<unknown> | undefined {
    return this.requestor.hasReadsInStore ? undefined : this.changes.withoutAddress.ended;
  }

  /**
   * For a save that is about to begin. It would run into conflicts before these are resolved, and would leave out edits
   * whose entities are still being read, or may yet be deleted. Nothing if there are none.
   */
  awaitObstacles(): Promise<unknown> | undefined {
    const { conflicts, deletions, lost, open } = this.changes;
    const doubts = lost.settle();
    const unsent = open.all.filter(({ request }) => !this.requestor.hasLeft(request));
    const ends = unsent.map(({ entity }) => deletions.of(entity));
    const waiting = [doubts, this.whenAddressed, ...conflicts.underWay, ...ends].filter(Boolean);
    return waiting.length ? Promise.allSettled(waiting) : undefined;
  }

  /** Whether the request is for an edit that was made after that time, or that a save of then leaves to the next one. */
  isLater(request: Promise<Value>, time: number): boolean {
    return this.changes.open.all.some(
      ({ heldBackBy = 0, madeAt, request: own }) => own === request && (madeAt > time || heldBackBy >= time),
    );
  }

  /**
   * An edit of the group that was made by that time, and has not been sent since. Nothing if all have left, whatever the
   * service made of them.
   */
  findUnsent(groupId: string, time: number): Unsent | undefined {
    const waiting = this.changes.withoutAddress.find(groupId, time);
    if (waiting) return { reason: waiting.reason, property: waiting.place?.path ?? "", value: waiting.value };
    const left = this.changes.open.all.find(
      ({ groupId: id, isGivenUp, madeAt, refusedAt = 0, request }) =>
        id === groupId && !isGivenUp && Math.max(madeAt, refusedAt) <= time && !this.requestor.hasLeft(request),
    );
    // Its user has been told of that already.
    return left && { ...left, reason: (left.heldBackBy ?? 0) >= time ? left.failure : undefined };
  }

  /** Whether the service still has to confirm an edit of the group that was made by that time. */
  isOpen(groupId: string, time: number): boolean {
    const isMeant = (edit: Change) => edit.groupId === groupId && !edit.isGivenUp && edit.madeAt <= time;
    return !!this.changes.withoutAddress.find(groupId, time) || this.changes.open.all.some(isMeant);
  }

  /** Whether there are edits that no save has been asked for, or that are on show though they were turned down. */
  hasUnsent(): boolean {
    const { open, refused, withoutAddress } = this.changes;
    const isWaiting = (change: Change) =>
      !change.isGivenUp && !Helper.leavesByItself(change.groupId) && !this.take(change);
    return withoutAddress.isPending() || open.all.some(isWaiting) || refused.areShown;
  }

  private take({ groupId, madeAt }: Change): boolean {
    return [...this.underWay].some((save) => save.groupId === groupId && save.askedAt >= madeAt);
  }
}
