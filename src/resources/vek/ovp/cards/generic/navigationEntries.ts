import type Context from "vek/ui/model/Context";
import bindingTexts from "../annotations/bindingTexts";
import lookup, { type TypeInModel } from "../annotations/lookup";
import values from "../annotations/values";
import type { CardProperties, Field } from "../annotations/vocabulary";
import cardKinds from "../cardKinds";

/** A place to go to: an intent, or an address. */
export interface NavigationEntry {
  /** The type of the record that it was made from. */
  type?: string;
  semanticObject?: string;
  action?: string;
  appSpecificRoute?: string;
  url?: string;
  value?: string;
  label?: string | null;
}

const INTENT = "DataFieldForIntentBasedNavigation";
const URL_FIELD = "DataFieldWithUrl";

/** Where a card's annotations lead. */
const navigationEntries = {
  INTENT: `${lookup.UI}.${INTENT}`,
  URL: `${lookup.UI}.${URL_FIELD}`,

  /** Of a pair of identification terms, the first is a stack's and the second that of its quick views. */
  ownTermOf(card: CardProperties): string {
    const { identificationAnnotationPath: terms = "" } = card;
    const { ownTerm } = cardKinds.ofContent(card);
    if (ownTerm === undefined) return terms;
    const pair = terms.split(",").map((term) => term.trim());
    return pair[ownTerm] ?? pair[0];
  },

  /** The records under a term that a user can act on, by importance. */
  recordsUnder({ entityType }: TypeInModel, term: string): Field[] {
    const found: Field[] = Array.isArray(entityType[term]) ? entityType[term] : [];
    const isTarget = (record: Field) =>
      [INTENT, URL_FIELD, "DataFieldForAction"].some((type) => lookup.is(record, type));
    return lookup.sortCollectionByImportance(found.filter(isTarget));
  },

  /** A row can be pressed only if that leads somewhere. */
  rowTypeOf(card: CardProperties): "Active" | "Inactive" {
    const terms = [card.annotationPath, card.identificationAnnotationPath?.split(",")[0]];
    return terms.some((term) => navigationEntries.under(card, term ?? "").length) ? "Active" : "Inactive";
  },

  under(type: TypeInModel, term: string, item?: Context | null): NavigationEntry[] {
    return navigationEntries.recordsUnder(type, term).flatMap((record): NavigationEntry | [] => {
      const { RecordType, SemanticObject, Action, Url, Value, Label } = record;
      const entry = { type: RecordType, label: Label?.String ?? null };
      if (lookup.is(record, INTENT))
        return { ...entry, semanticObject: SemanticObject?.String, action: Action?.String };
      if (!lookup.is(record, URL_FIELD) || !Url || Url.UrlRef) return [];
      const url = bindingTexts.valueAt(values.rawTextOf(type, Url) ?? "", item);
      return { ...entry, url: String(url ?? ""), value: Value?.String };
    });
  },
};

export default navigationEntries;
