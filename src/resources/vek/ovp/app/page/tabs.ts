import cardKinds from "../../cards/cardKinds";
import type { CardEntry, CardSettings, TabTerms } from "../configuration";

/** What the manifest names, by the card's settings. */
const ownConditions = new WeakMap<CardSettings, string | undefined>();

/** Writes the selected tab of a card into its settings. */
const tabs = {
  /** A term that the tab lacks becomes unset. The card's own condition holds unless the tab has another one. */
  apply({ template, settings }: CardEntry, tab: TabTerms, selectedKey: number): void {
    if (!ownConditions.has(settings)) ownConditions.set(settings, settings.selectionAnnotationPath);
    for (const term of cardKinds.of(template).tabTerms) settings[term] = tab[term];
    settings.selectionAnnotationPath ??= ownConditions.get(settings);
    settings.selectedKey = selectedKey;
  },

  /** An index that names no tab selects the first. */
  select(card: CardEntry, index: number): void {
    const listed = card.settings.tabs ?? [];
    const chosen = listed[index] ? index : 0;
    if (listed[chosen]) tabs.apply(card, listed[chosen], chosen + 1);
  },
};

export default tabs;
