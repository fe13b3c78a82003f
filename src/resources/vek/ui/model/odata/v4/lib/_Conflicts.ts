import type { Values } from "../../../types";
import type Requestor from "./_Requestor";

/** Entities that somebody else has changed, or deleted. Each is read once for all edits that were refused for it. */
export default class Conflicts {
  /** By address. */
  private readonly reads = new Map<string, Promise<Values>>();

  constructor(private readonly requestor: Requestor) {}

  get underWay(): Promise<Values>[] {
    return [...this.reads.values()];
  }

  read(url: string): Promise<Values> {
    const known = this.reads.get(url);
    if (known) return known;
    const read: Promise<Values> = this.requestor.request("GET", url);
    const end = () => this.reads.delete(url);
    read.then(end, end);
    this.reads.set(url, read);
    return read;
  }
}
