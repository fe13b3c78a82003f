import type { Values } from "../../../types";
import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

interface Refused {
  cause: Error;
  changeSet: readonly QueuedRequest[];
  /** The address of the one that the service has named. */
  url?: string;
  /** Those that somebody else may have changed, as far as is known. */
  doubtful: Set<QueuedRequest>;
}

type Pair = readonly [earlier: QueuedRequest, later: QueuedRequest];

/**
 * What is done to an item gives its order a new total and ETag, with which nobody could have sent the order's own change. So
 * the order goes first. Where nobody knows what belongs to what, since the items were read by themselves, the conflicts tell.
 */
export default class ChangeOrder {
  /** The last change set that was refused for an old ETag, though nobody else seems to have changed any of its entities. */
  private refused?: Refused;
  /** Pairs of entity sets: where a change of the one gives what belongs to it, or with it, new ETags. */
  private readonly reaching = new Set<string>();
  /** By address: those that have turned out to belong together. */
  private readonly families = new Map<string, Set<string>>();

  sort(changeSet: QueuedRequest[]): QueuedRequest[] {
    if (this.refused) this.learn(this.refused);
    this.refused = undefined;
    const byAddress = new Map(changeSet.map((change) => [addressOf(change), change]));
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
    const sets = changeSet.every(isEdit) ? [...new Set(changeSet.map(setOf))] : [];
    const places = new Map(sets.map((set) => [set, this.placeOf(set, sets)]));
    const placeOf = (change: QueuedRequest) => places.get(setOf(change)) ?? 0;
    return changeSet.toSorted((one, other) => rankOf(one) - rankOf(other) || placeOf(one) - placeOf(other));
  }

  /** Behind those sets to which its changes give new ETags, unless theirs do the same to it. */
  private placeOf(set: string, sets: string[]): number {
    const others = sets.filter((other) => other !== set);
    const isBehind = (other: string) => this.reaching.has(`${set},${other}`) && !this.reaching.has(`${other},${set}`);
    return Math.max(0, ...others.filter(isBehind).map((other) => 1 + this.placeOf(other, others)));
  }

  private learn({ changeSet, doubtful, url }: Refused): void {
    // Somebody else may have changed what could not be read, or has yet to be.
    if (doubtful.size) return;
    // What went without its ETag can't have been refused.
    const pairs = changeSet.flatMap((later, i) =>
      later.headers?.["If-Match"] === "*" ? [] : changeSet.slice(0, i).map((earlier): Pair => [earlier, later]),
    );
    const news = pairs.filter((pair) => areRelated(...pair) && !this.reaching.has(pairOf(...pair)));
    // The order went first already, so it has changed its items. That items change each other is less likely.
    const likely = news.filter(areOfTwoSets);
    for (const pair of likely.length ? likely : news) this.reaching.add(pairOf(...pair));
    if (!news.length && !this.learnOrder(pairs.filter(([, later]) => !url || later.url === url))) this.join(pairs);
  }

  /** Where nobody knows what belongs to what, the later one may have to go first. */
  private learnOrder(pairs: Pair[]): boolean {
    const known = this.reaching.size;
    for (const [earlier, later] of pairs.filter(areOfTwoSets))
      if (!this.reaching.has(pairOf(later, earlier))) this.reaching.add(pairOf(earlier, later));
    return this.reaching.size > known;
  }

  /** No order helps, so they give each other new ETags. */
  private join(pairs: Pair[]): void {
    // Of an order's items it is known where they belong.
    const unknown = pairs.filter((pair) => !pair.every(({ changed = [] }) => changed.length > 1));
    for (const pair of unknown) this.reaching.add(pairOf(...pair));
    const family = new Set(unknown.flat().flatMap((change) => [addressOf(change), ...this.familyOf(change)]));
    for (const member of family) this.families.set(member, family);
  }

  private familyOf(change: QueuedRequest): Iterable<string> {
    return this.families.get(addressOf(change)) ?? [];
  }

  private reaches(one: QueuedRequest, other: QueuedRequest): boolean {
    const isRelated = () => areRelated(one, other) || this.families.get(addressOf(one))?.has(addressOf(other));
    return this.reaching.has(pairOf(one, other)) && !!isRelated();
  }

  /** Whether the user's own changes of others may have given the entity a new ETag. */
  isReached(url: string): boolean {
    return [...this.reaching].some((pair) => pair.endsWith(`,${setOf({ url })}`));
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
    return changeSet.filter((change, i) => {
      const isRenewed = () =>
        changeSet
          .slice(0, i)
          .some((other) => other.changed?.includes(addressOf(change)) || this.reaches(other, change));
      const isCovered = isEdit(change) && checked.some((other) => this.reaches(change, other)) && isRenewed();
      if (!isCovered && ![undefined, "*"].includes(change.headers?.["If-Match"] as string)) checked.push(change);
      return isCovered;
    });
  }

  /** @param url The address of the one that the service has named. */
  noteConflict(cause: Error, changeSet: readonly QueuedRequest[], url?: string): void {
    if (changeSet.length > 1) this.refused = { cause, changeSet, url, doubtful: new Set(changeSet) };
  }

  /** One of its entities has been read, and has this ETag still. */
  noteUnchanged(cause: Error, url: string, eTag?: string): void {
    if (this.refused?.cause !== cause) return;
    const { changeSet, doubtful } = this.refused;
    for (const change of changeSet) {
      const isSame = addressOf(change) === addressOf({ url });
      // The one that it went with: another read may have brought a newer one meanwhile.
      if (isSame && ["*", eTag].includes(change.headers?.["If-Match"])) doubtful.delete(change);
    }
  }

  /** Somebody else has changed one of its entities. */
  noteOthers(cause: Error): void {
    if (this.refused?.cause === cause) this.refused = undefined;
  }
}

const addressOf = ({ url }: Pick<QueuedRequest, "url">): string => Helper.dropQuery(url);

const setOf = ({ url }: Pick<QueuedRequest, "url">): string => url.split("(")[0];

const pairOf = (...changes: QueuedRequest[]): string => changes.map(setOf).join();

const areOfTwoSets = ([one, other]: Pair): boolean => setOf(one) !== setOf(other);

const isEdit = ({ method }: QueuedRequest): boolean => method === "PATCH";

/** Whether both are edits, of which one belongs to the other, or both to the same. */
const areRelated = (one: QueuedRequest, other: QueuedRequest): boolean =>
  [one, other].every(isEdit) && !!one.changed?.some((address) => other.changed?.includes(address));
