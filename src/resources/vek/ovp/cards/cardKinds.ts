import objects from "vek.util.objects";
import type { TabTerms } from "../app/configuration";
import type { CardProperties } from "./annotations/vocabulary";

/** What the page, and the parts that all cards share, must know of a kind of card. */
export interface CardKind {
  /** Selects the first item, and what stands above the items. A card with items is filled with as many as fit. */
  items?: { item: string; head?: string };
  /** How many items the card reads before it knows its size. */
  countItems(card: CardProperties, isOnPhone: boolean): number;
  /** How many items it begins with on a page that isn't a dashboard. */
  firstItems?: number;
  /** On a dashboard, in rows of its grid. */
  leastRows: number;
  /** Whether a user, or what the card shows, can change its size. */
  isResizable: boolean;
  /** The settings that a tab of the card replaces. */
  tabTerms: readonly (keyof TabTerms)[];
  /** Which of two identification terms with a comma between them is the card's own. */
  ownTerm?: 0 | 1;
  /** Whether only the header leads on, since the rest has targets of its own. */
  isLeftByHeader: boolean;
  /** Whether its head names what the page filters by, and the card can't. */
  tellsScope: boolean;
  /** Whether the chart's annotation must name its type. */
  needsChartType: boolean;
}

const TERMS = [
  "annotationPath",
  "presentationAnnotationPath",
  "selectionAnnotationPath",
  "dataPointAnnotationPath",
  "identificationAnnotationPath",
] as const;

/** What a kind leaves out of its entry below is as it is here. */
const PLAIN: CardKind = {
  countItems: () => 5,
  leastRows: 3,
  isResizable: true,
  tabTerms: TERMS,
  isLeftByHeader: false,
  tellsScope: true,
  needsChartType: false,
};

const KINDS: Record<string, Partial<CardKind> | undefined> = {
  "vek.ovp.cards.list": {
    items: { item: "li.vekMLIB" },
    countItems({ listType, listFlavor }, isOnPhone) {
      if (listType === "extended") return 3;
      return listFlavor === "bar" && isOnPhone ? 4 : 5;
    },
  },
  "vek.ovp.cards.table": { items: { item: "tr.vekMLIB", head: "tr" } },
  "vek.ovp.cards.linklist": { firstItems: 5, leastRows: 0, tellsScope: false },
  "vek.ovp.cards.image": { tellsScope: false },
  "vek.ovp.cards.quickview": { ownTerm: 1, isLeftByHeader: true },
  "vek.ovp.cards.stack": {
    countItems: (card) => (card.objectStreamCardsNavigationProperty ? 5 : 20),
    isResizable: false,
    ownTerm: 0,
  },
  "vek.ovp.cards.charts.analytical": {
    leastRows: 4,
    tabTerms: [...TERMS, "chartAnnotationPath", "navigation"],
    needsChartType: true,
  },
};

const cardKinds = {
  /** An app's own card is of the kind that its component derives from. */
  of(template: string | undefined): CardKind {
    let type = objects.getObject(`${template}.Component`)?.getMetadata?.();
    let kind = KINDS[template ?? ""];
    while (type && !kind) {
      kind = KINDS[type.getName().replace(/\.Component$/, "")];
      type = type.getParent();
    }
    return { ...PLAIN, ...kind };
  },

  /** For those who have no more than the card's properties. */
  ofContent: ({ contentFragment }: Pick<CardProperties, "contentFragment">): CardKind =>
    cardKinds.of(contentFragment?.replace(/\.\w+$/, "")),
};

export default cardKinds;
