import endTogether from "./_endTogether";
import type { QueuedRequest } from "./_Requestor";

/** The service is asked once for what several want, such as a list that is refreshed before its first read has left. */
export default function mergeReads(reads: readonly QueuedRequest[]): QueuedRequest[] {
  const kept = new Map<string, QueuedRequest>();
  for (const read of reads) {
    const same = kept.get(read.url);
    if (same) endTogether(same, read);
    else kept.set(read.url, read);
  }
  return [...kept.values()];
}
