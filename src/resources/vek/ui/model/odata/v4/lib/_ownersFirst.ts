import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

/** What is done to an item gives its order a new total and ETag, with which nobody could have sent the order's own change. */
export default function ownersFirst(changeSet: QueuedRequest[]): QueuedRequest[] {
  const addresses = new Set(changeSet.map(({ url }) => Helper.dropQuery(url)));
  const rankOf = ({ changed = [] }: QueuedRequest) => changed.slice(1).filter((owner) => addresses.has(owner)).length;
  return changeSet.toSorted((one, other) => rankOf(one) - rankOf(other));
}
