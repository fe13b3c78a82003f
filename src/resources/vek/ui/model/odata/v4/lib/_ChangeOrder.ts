import type { Values } from "../../../types";
import Renewals, { type Versioned } from "../../Renewals";
import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

interface Refused {
  changeSet: readonly QueuedRequest[];
  /** The address of the one that the service has named. */
  address?: string;
  /** The ETags of those that somebody else may have changed, as far as is known. */
  doubtful: Map<string, unknown>;
}

/** What is done to an item gives its order a new ETag, with which nobody could have sent the order's own change. */
export default class ChangeOrder {
  private readonly renewals = new Renewals();
  /** The last change set that was refused for an old ETag, though nobody else seems to have changed any of its entities. */
  private refused?: Refused;

  sort(changeSet: QueuedRequest[]): QueuedRequest[] {
    // Somebody else may have changed what could not be read, or has yet to be.
    if (this.refused && !this.refused.doubtful.size)
      this.renewals.learn(this.refused.changeSet.map(versionOf), this.refused.address);
    this.refused = undefined;
    const ranks = this.renewals.rank(changeSet, versionOf);
    return changeSet.toSorted((one, other) => (ranks.get(one) ?? 0) - (ranks.get(other) ?? 0));
  }

  /** Whether the user's own changes of others may have given the entity a new ETag. */
  isReached = (address: string): boolean => this.renewals.isRenewed(address);

  /** What has been changed by somebody else before keeps its ETag, and is refused. */
  release(changeSet: QueuedRequest[], read: (url: string) => Promise<Values>): Promise<unknown> | undefined {
    const covered = this.renewals.coveredIn(changeSet, versionOf);
    const releaseOne = async (change: QueuedRequest) => {
      const fresh = await read(change.url).catch(() => undefined);
      if (fresh?.["@odata.etag"] === change.headers?.["If-Match"])
        change.headers = { ...change.headers, "If-Match": "*" };
    };
    return covered.length ? Promise.all(covered.map(releaseOne)) : undefined;
  }

  /** @param url The address of the one that the service has named. */
  noteConflict(changeSet: readonly QueuedRequest[], url?: string): void {
    if (changeSet.length < 2) return;
    // An action may have been refused for a reason of its own.
    const isDoubtful = ({ headers, method }: QueuedRequest) => headers?.["If-Match"] || method === "POST";
    const doubtful = changeSet.filter(isDoubtful).map((one): [string, unknown] => [entityOf(one), eTagOf(one)]);
    this.refused = { changeSet, address: url && Helper.dropQuery(url), doubtful: new Map(doubtful) };
  }

  /** One of its entities may have been read, and have this ETag by now. */
  noteRead(address: string, eTag?: string): void {
    const sent = this.refused?.doubtful.get(address);
    if (!sent) return;
    if (sent === "*" || sent === eTag) this.refused?.doubtful.delete(address);
    else this.refused = undefined;
  }
}

const entityOf = ({ entity, url }: QueuedRequest): string => entity ?? Helper.dropQuery(url);

const eTagOf = ({ headers }: QueuedRequest): string | undefined => headers?.["If-Match"];

const versionOf = (change: QueuedRequest): Versioned => ({
  key: entityOf(change),
  owners: change.owners ?? [],
  eTag: eTagOf(change),
  isAction: change.method === "POST",
});
