import cardKinds from "../../cards/cardKinds";
import type { CardEntry, TabTerms } from "../configuration";

/** Writes the selected tab of a card into its settings. */
const tabs = {
  /** A term that the tab lacks becomes unset. */
  apply({ template, settings }: CardEntry, tab: TabTerms, selectedKey: number): void {
    for (const term of cardKinds.of(template).tabTerms) settings[term] = tab[term];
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
