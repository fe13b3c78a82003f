import type { LayoutVariant } from "../ui/dashboard/grid";

/** The annotation terms that a tab puts in place of its card's own. */
export interface TabTerms {
  annotationPath?: string;
  presentationAnnotationPath?: string;
  selectionAnnotationPath?: string;
  dataPointAnnotationPath?: string;
  identificationAnnotationPath?: string;
  /** These two only for the analytical chart. */
  chartAnnotationPath?: string;
  navigation?: string;
}

/** What the page reads of a card's settings; the rest is the card's own. */
export interface CardSettings extends TabTerms {
  title?: string;
  subTitle?: string;
  category?: string;
  tabs?: (TabTerms & { title?: string })[];
  /** The selected tab, counted from 1. */
  selectedKey?: number;
  baseUrl?: string;
  /** The card is dropped if the shell does not support this intent. */
  requireAppAuthorization?: string;
  defaultSpan?: { cols?: number; rows?: number } | "auto";
  [other: string]: unknown;
}

export interface CardEntry {
  id: string;
  model?: string;
  template: string;
  settings: CardSettings;
  sequencePos?: number;
}

/** A card in the user's arrangement. */
export interface CardVisibility {
  id: string;
  visibility: boolean;
  selectedKey?: number;
}

/** The manifest entry "vek.ovp". */
export interface PageConfiguration {
  /** A derived manifest takes an inherited card away with null. */
  cards?: Record<string, Omit<CardEntry, "id"> | null | false>;
  containerLayout?: string;
  globalFilterModel?: string;
  globalFilterEntityType?: string;
  smartVariantRequired?: boolean | null;
  enableLiveFilter?: boolean | null;
  showDateInRelativeFormat?: boolean;
  dashboardLayout?: Record<string, LayoutVariant | null>;
  [other: string]: unknown;
}
