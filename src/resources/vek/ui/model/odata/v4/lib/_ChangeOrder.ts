import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

/**
 * What is done to an item gives its order a new total and ETag, with which nobody could have sent the order's own change. So
 * the order goes first. Where nobody knows what belongs to what, since the items were read by themselves, the first conflict
 * tells.
 */
export default class ChangeOrder {
  /** The entity sets, in the order in which their changes are to go. */
  private sets: string[] = [];
  /** The last change set that was refused for an old ETag, though nobody else seems to have changed any of its entities. */
  private refused?: { cause: Error; sets: string[] };

  sort(changeSet: QueuedRequest[]): QueuedRequest[] {
    if (this.refused) this.sets = [...new Set([...this.refused.sets.toReversed(), ...this.sets])];
    this.refused = undefined;
    const addresses = new Set(changeSet.map(({ url }) => Helper.dropQuery(url)));
    const rankOf = ({ changed = [] }: QueuedRequest) => changed.slice(1).filter((owner) => addresses.has(owner)).length;
    // An action works with the edits before it, and with none behind it.
    const isFree = changeSet.every(({ method }) => method === "PATCH");
    const placeOf = ({ url }: QueuedRequest) => (isFree ? this.sets.indexOf(setOf(url)) : 0);
    return changeSet.toSorted((one, other) => rankOf(one) - rankOf(other) || placeOf(one) - placeOf(other));
  }

  noteConflict(cause: Error, changeSet: readonly Pick<QueuedRequest, "url">[]): void {
    const sets = [...new Set(changeSet.map(({ url }) => setOf(url)))];
    if (sets.length > 1) this.refused = { cause, sets };
  }

  /** Somebody else has changed one of its entities. */
  noteOthers(cause: Error): void {
    if (this.refused?.cause === cause) this.refused = undefined;
  }
}

const setOf = (url: string): string => url.split("(")[0];
