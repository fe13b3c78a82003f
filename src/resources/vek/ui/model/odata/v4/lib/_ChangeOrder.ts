import type { Values } from "../../../types";
import Renewals, { type Versioned } from "../../Renewals";
import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";
import Turns from "./_Turns";

interface Refused {
  cause: Error;
  changeSet: readonly QueuedRequest[];
  /** The address of the one that the service has named. */
  address?: string;
  /** Those that somebody else may have changed, as far as is known. */
  doubtful: Set<QueuedRequest>;
}

/** What is done to an item gives its order a new ETag, with which nobody could have sent the order's own change. */
export default class ChangeOrder {
  /** Gives the addresses of those that an entity belongs to, as the metadata tell. */
  listNamedOwners?: (address: string) => string[];
  private readonly renewals = new Renewals();
  /** The last change set that was refused for an old ETag, though nobody else seems to have changed any of its entities. */
  private refused?: Refused;

  sort(changeSet: QueuedRequest[]): QueuedRequest[] {
    // Somebody else may have changed what could not be read, or has yet to be.
    if (this.refused && !this.refused.doubtful.size)
      this.renewals.learn(this.refused.changeSet.map(this.versionOf), this.refused.address);
    this.refused = undefined;
    const ranks = this.renewals.rank(changeSet, this.versionOf);
    return changeSet.toSorted((one, other) => (ranks.get(one) ?? 0) - (ranks.get(other) ?? 0));
  }

  /** Whether the user's own changes of others may have given the entity a new ETag. */
  isReached(url: string): boolean {
    return this.renewals.isRenewed(url);
  }

  /** What has been changed by somebody else before keeps its ETag, and is refused. */
  release(changeSets: QueuedRequest[][], read: (url: string) => Promise<Values>): Promise<unknown> | undefined {
    const covered = changeSets.flatMap((changeSet) => this.renewals.coveredIn(changeSet, this.versionOf));
    const releaseOne = async (change: QueuedRequest) => {
      const fresh = await read(change.url).catch(() => undefined);
      if (fresh?.["@odata.etag"] === change.headers?.["If-Match"])
        change.headers = { ...change.headers, "If-Match": "*" };
    };
    return covered.length ? Promise.all(covered.map(releaseOne)) : undefined;
  }

  /** @param url The address of the one that the service has named. */
  noteConflict(cause: Error, changeSet: readonly QueuedRequest[], url?: string): void {
    if (changeSet.length < 2) return;
    // An action may have been refused for a reason of its own.
    const doubtful = new Set(changeSet.filter(({ headers, method }) => headers?.["If-Match"] || method === "POST"));
    this.refused = { cause, changeSet, address: url && Helper.dropQuery(url), doubtful };
  }

  /** One of its entities has been read, and has this ETag still. */
  noteUnchanged(cause: Error, url: string, eTag?: string): void {
    if (this.refused?.cause !== cause) return;
    const { changeSet, doubtful } = this.refused;
    for (const change of changeSet) {
      const isSame = Helper.dropQuery(change.url) === Helper.dropQuery(url);
      // The one that it went with: another read may have brought a newer one meanwhile.
      if (isSame && ["*", eTag].includes(change.headers?.["If-Match"])) doubtful.delete(change);
    }
  }

  /** Somebody else has changed one of its entities. */
  noteOthers(cause: Error): void {
    if (this.refused?.cause === cause) this.refused = undefined;
  }

  private readonly versionOf = (change: QueuedRequest): Versioned => {
    const key = Turns.entityOf(change) ?? change.url;
    return {
      key,
      owners: [...new Set([...(change.changed?.slice(1) ?? []), ...(this.listNamedOwners?.(key) ?? [])])],
      eTag: change.headers?.["If-Match"],
      isAction: change.method === "POST",
    };
  };
}
