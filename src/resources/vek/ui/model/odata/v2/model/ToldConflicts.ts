import type { RequestError } from "../../client/records";

interface Conflict {
  failure: RequestError;
  /** By `performance.now()`. */
  toldAt: number;
  /** Of all that was refused together. */
  keys: Set<string>;
  /** Those of them that nobody else has changed. */
  unchanged: Set<string>;
}

/**
 * When users have been told that somebody else has changed what they were about to replace. A save that was asked for before
 * that, such as by the second press of a double click, is not meant to replace it.
 */
export default class ToldConflicts {
  private latest: Conflict[] = [];

  /** @param failure The same one for all that was refused together. */
  note(key: string, failure: RequestError): void {
    const known = this.latest.find((conflict) => conflict.failure === failure);
    const conflict = known ?? { failure, toldAt: performance.now(), keys: new Set(), unchanged: new Set() };
    conflict.keys.add(key);
    this.latest = [...this.latest.filter((other) => other !== conflict && !other.keys.has(key)), conflict];
  }

  noteUnchanged(key: string): void {
    for (const { keys, unchanged } of this.latest) if (keys.has(key)) unchanged.add(key);
  }

  /** The one of which nobody could know at that time. */
  since(key: string, time = Number.POSITIVE_INFINITY): RequestError | undefined {
    const isMeant = ({ keys, toldAt, unchanged }: Conflict) =>
      toldAt > time && keys.has(key) && unchanged.size < keys.size;
    return this.latest.find(isMeant)?.failure;
  }
}
