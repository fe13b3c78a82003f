import mergeContent from "vek/ui/comp/smartvariants/mergeContent";
import equal from "vek/ui/util/equal";
import type { VariantSet } from "../../ui/dashboard/grid";
import variants from "../../ui/dashboard/variants";
import type { CardVisibility } from "../configuration";

/** What is stored for a user, as far as it can be relied on. */
export interface StoredArrangement {
  cards?: unknown;
  dashboardLayout?: unknown;
}

/** A card without a choice shows its first tab. */
const withTabs = (cards: CardVisibility[]) => cards.map((card) => ({ ...card, selectedKey: card.selectedKey ?? 1 }));

/** Lays what a user has stored over the manifest's cards. */
const arrangements = {
  /** The stored order and visibility win. Cards that are gone are dropped, and new ones come last. */
  mergeCards(manifest: CardVisibility[], stored?: StoredArrangement | null): CardVisibility[] {
    const listed: (Partial<CardVisibility> | null)[] = Array.isArray(stored?.cards) ? stored.cards : [];
    const merged = new Map<string, CardVisibility>();
    for (const card of [...listed, ...manifest]) {
      const { id = "", visibility, selectedKey } = card ?? {};
      if (merged.has(id) || !manifest.some((known) => known.id === id)) continue;
      merged.set(id, { id, visibility: visibility !== false, ...(selectedKey && { selectedKey }) });
    }
    return [...merged.values()];
  },

  /** A stored variant replaces the manifest's of the same column count, unless it knows none of the cards. */
  mergeDashboard(manifest: CardVisibility[], manifestSet: VariantSet, stored?: StoredArrangement | null) {
    const personal = variants
      .listed(stored?.dashboardLayout)
      .filter(([, variant]) => manifest.some(({ id }) => variants.entryOf(variant, id)))
      .map(([key, variant]) => [variants.idFor(key), { ...variant, __ovpDBLVarSource: "layrep" }] as const);
    const set: VariantSet = structuredClone({ ...manifestSet, ...Object.fromEntries(personal) });
    const last = personal.at(-1)?.[1] ?? Object.values(manifestSet).at(-1);
    const cards = manifest.map(({ id, visibility }) => ({
      id,
      visibility: last ? variants.entryOf(last, id)?.visible !== false : visibility,
    }));
    return { set, cards };
  },

  /** The changes that both have made since the former state. */
  mergeChanges(former: CardVisibility[], own: CardVisibility[], theirs: CardVisibility[]): CardVisibility[] {
    return mergeContent(withTabs(former), withTabs(own), withTabs(theirs)) as CardVisibility[];
  },

  areSame: (a: CardVisibility[], b: CardVisibility[]): boolean => equal(withTabs(a), withTabs(b)),

  /** The cards of the new list that have been switched on or off. */
  switched: (before: CardVisibility[], after: CardVisibility[]): CardVisibility[] =>
    after.filter(({ id, visibility }) => visibility !== !!before.find((card) => card.id === id)?.visibility),
};

export default arrangements;
