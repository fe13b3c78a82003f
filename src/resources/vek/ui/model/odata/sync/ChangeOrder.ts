import type Families from "./Families";
import type { Part } from "./types";

/** In which order the service is to carry out the parts of a save, and with which ETags. */
export default class ChangeOrder {
  /** As an ETag, it fits whatever the service has. */
  static readonly UNGUARDED = "*";

  constructor(private readonly families: Families) {}

  /** What has got another ETag by then goes without its own. */
  arrange(parts: readonly Part[]): Part[] {
    const families = new Map(parts.map(({ key }) => [key, this.families.of(key)]));
    const sorted = this.sort(parts, families);
    const renewed = new Set<string>();
    const guards = new Map<string, string>();
    for (const part of sorted) {
      const { key } = part;
      const family = families.get(key) as string[];
      const joined = this.families.isJoined(key) ? family.filter((one) => this.families.isJoined(one)) : [key];
      part.guard = joined.map((one) => guards.get(one)).find((guard) => guard);
      if (part.eTag && (part.guard || renewed.has(key))) part.eTag = ChangeOrder.UNGUARDED;
      else if (part.eTag) for (const one of joined) guards.set(one, key);
      for (const one of family) renewed.add(one);
    }
    return sorted;
  }

  private sort(parts: readonly Part[], families: ReadonlyMap<string, readonly string[]>): Part[] {
    const ownersOf = (key: string) => families.get(key)?.filter((one) => one !== key && families.has(one)) ?? [];
    const owners = new Set<string>();
    // An action decides upon the items that were entered before it, too.
    const late = parts.filter(({ key, changes: [{ what }] }) => {
      const isBehind = what === "call" && owners.has(key);
      for (const owner of ownersOf(key)) owners.add(owner);
      return isBehind;
    });
    const placeOf = this.families.orderKinds([...families.keys()]);
    const rankOf = (part: Part): number[] => {
      const { key, eTag, changes } = part;
      const depth = ownersOf(key).length;
      // With an order go its items, and then the service would refuse what is done to them.
      if (changes[0].what === "deletion" && owners.has(key)) return [3, -depth];
      if (late.includes(part)) return [2];
      // Nothing is compared for a new one, so nothing could guard those that it gives new ETags.
      if (!eTag && this.families.isJoined(key)) return [1, depth];
      return [0, placeOf(key), depth];
    };
    const ranks = new Map(parts.map((part) => [part, rankOf(part)]));
    return parts.toSorted((one, other) => compare(ranks.get(one) ?? [], ranks.get(other) ?? []));
  }
}

/** Each rank counts only among those of which the former ones are the same. */
function compare(one: readonly number[], other: readonly number[]): number {
  const i = one.findIndex((rank, at) => rank !== other[at]);
  return i < 0 ? 0 : one[i] - other[i];
}
