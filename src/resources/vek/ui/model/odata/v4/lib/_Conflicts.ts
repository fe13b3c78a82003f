import type { Values } from "../../../types";
import Helper from "./_Helper";
import type Requestor from "./_Requestor";

interface Read {
  answer: Promise<Values>;
  /** When the latest answer had come before it left. It may not know of later ones. */
  answeredAt: number;
  /** The one that has taken its place. */
  next?: Read;
}

/**
 * Entities that somebody else has changed, or deleted, or the service along with others. Each is read once for all edits
 * that were answered together; after a later answer it is read again, and only that counts.
 */
export default class Conflicts {
  /** By address: the latest ones. */
  private readonly reads = new Map<string, Read>();
  /** By the end of a read: the address of its entity, whose ETag has become an old one. */
  private readonly renewals = new Map<Promise<unknown>, string>();

  constructor(private readonly requestor: Requestor) {}

  get underWay(): Promise<Values>[] {
    return [...this.reads.values()].map(({ answer }) => answer);
  }

  read(url: string): Promise<Values> {
    const known = this.reads.get(url);
    const { answeredAt } = this.requestor;
    if (known?.answeredAt === answeredAt) return known.answer;
    const request: Promise<Values> = this.requestor.request("GET", url);
    const read: Read = { answer: request, answeredAt };
    const end = () => {
      if (read.next) return read.next.answer;
      this.reads.delete(url);
      return request;
    };
    read.answer = request.then(end, end);
    if (known) known.next = read;
    this.reads.set(url, read);
    return read.answer;
  }

  /** The same for an entity whose next change needs what the answer tells. */
  renew(url: string): Promise<Values> {
    const answer = this.read(url);
    const forget = () => this.renewals.delete(renewed);
    const renewed: Promise<unknown> = answer.then(forget, forget);
    this.renewals.set(renewed, Helper.dropQuery(url));
    return answer;
  }

  listRenewals(addresses: string[]): Promise<unknown>[] {
    return [...this.renewals].flatMap(([end, address]) => (addresses.includes(address) ? end : []));
  }
}
