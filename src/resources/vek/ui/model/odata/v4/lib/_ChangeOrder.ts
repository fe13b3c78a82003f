import type { Values } from "../../../types";
import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

interface Refused {
  cause: Error;
  changeSet: readonly QueuedRequest[];
  /** Those that somebody else may have changed, as far as is known. */
  doubtful: Set<QueuedRequest>;
}

/**
 * What is done to an item gives its order a new total and ETag, with which nobody could have sent the order's own change. So
 * the order goes first. Where nobody knows what belongs to what, since the items were read by themselves, the first conflict
 * tells.
 */
export default class ChangeOrder {
  /** The entity sets, in the order in which their changes are to go. */
  private sets: string[] = [];
  /** The last change set that was refused for an old ETag, though nobody else seems to have changed any of its entities. */
  private refused?: Refused;
  /** Pairs of entity sets: where a change of the one gives what belongs to it, or with it, new ETags. */
  private readonly reaching = new Set<string>();

  sort(changeSet: QueuedRequest[]): QueuedRequest[] {
    if (this.refused) this.learn(this.refused);
    this.refused = undefined;
    const byAddress = new Map(changeSet.map((change) => [Helper.dropQuery(change.url), change]));
    const ranks = new Map<QueuedRequest, number>();
    for (const change of changeSet) {
      for (const owner of change.changed?.slice(1).flatMap((address) => byAddress.get(address) ?? []) ?? []) {
        // Where the order changes its items, too, theirs go first.
        const later = this.reaches(owner, change) ? owner : change;
        ranks.set(later, (ranks.get(later) ?? 0) + 1);
      }
    }
    const rankOf = (change: QueuedRequest) => ranks.get(change) ?? 0;
    // An action works with the edits before it, and with none behind it.
    const isFree = changeSet.every(({ method }) => method === "PATCH");
    const placeOf = ({ url }: QueuedRequest) => (isFree ? this.sets.indexOf(setOf(url)) : 0);
    return changeSet.toSorted((one, other) => rankOf(one) - rankOf(other) || placeOf(one) - placeOf(other));
  }

  private learn({ changeSet, doubtful }: Refused): void {
    const sets = [...new Set(changeSet.map(({ url }) => setOf(url)))];
    if (sets.length > 1) this.sets = [...new Set([...sets.toReversed(), ...this.sets])];
    // Somebody else may have changed what could not be read, or has yet to be.
    if (doubtful.size) return;
    // What went without its ETag can't have been refused.
    const pairs = changeSet.flatMap((later, i) =>
      later.headers?.["If-Match"] === "*"
        ? []
        : changeSet.slice(0, i).flatMap((earlier) => (areRelated(earlier, later) ? [[earlier, later] as const] : [])),
    );
    // The order went first already, so it has changed its items. That items change each other is less likely.
    const news = pairs.filter(
      ([earlier, later]) => setOf(earlier.url) !== setOf(later.url) && !this.reaches(earlier, later),
    );
    for (const [earlier, later] of news.length ? news : pairs) this.reaching.add(pairOf(earlier, later));
  }

  private reaches(one: QueuedRequest, other: QueuedRequest): boolean {
    return this.reaching.has(pairOf(one, other)) && areRelated(one, other);
  }

  /** Whether the user's own changes of others may have given the entity a new ETag. */
  isReached(url: string): boolean {
    return [...this.reaching].some((pair) => pair.endsWith(`,${setOf(url)}`));
  }

  /**
   * Where an order and its items give each other new ETags, none fits the changes behind the first, and none is needed: somebody
   * else's change would have the first one refused. What has been changed before keeps its ETag, and is refused.
   */
  release(changeSets: QueuedRequest[][], read: (url: string) => Promise<Values>): Promise<unknown> | undefined {
    const covered = this.reaching.size ? changeSets.flatMap((changeSet) => this.coveredIn(changeSet)) : [];
    const releaseOne = async (change: QueuedRequest) => {
      const fresh = await read(change.url).catch(() => undefined);
      if (fresh?.["@odata.etag"] === change.headers?.["If-Match"])
        change.headers = { ...change.headers, "If-Match": "*" };
    };
    return covered.length ? Promise.all(covered.map(releaseOne)) : undefined;
  }

  private coveredIn(changeSet: QueuedRequest[]): QueuedRequest[] {
    const checked: QueuedRequest[] = [];
    return changeSet.filter((change) => {
      const isCovered = change.method === "PATCH" && checked.some((other) => this.reaches(change, other));
      if (!isCovered && ![undefined, "*"].includes(change.headers?.["If-Match"] as string)) checked.push(change);
      return isCovered;
    });
  }

  noteConflict(cause: Error, changeSet: readonly QueuedRequest[]): void {
    if (changeSet.length > 1) this.refused = { cause, changeSet, doubtful: new Set(changeSet) };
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
}

const setOf = (url: string): string => url.split("(")[0];

const pairOf = (...changes: QueuedRequest[]): string => changes.map(({ url }) => setOf(url)).join();

/** Whether both are edits, of which one belongs to the other, or both to the same. */
const areRelated = (one: QueuedRequest, other: QueuedRequest): boolean =>
  [one, other].every(({ method }) => method === "PATCH") &&
  !!one.changed?.some((address) => other.changed?.includes(address));
