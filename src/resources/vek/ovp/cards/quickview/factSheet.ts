import bindingTexts from "../annotations/bindingTexts";
import formatters from "../annotations/formatters";
import lookup from "../annotations/lookup";
import values from "../annotations/values";
import type { CardProperties, Field, HeaderInfo } from "../annotations/vocabulary";
import facts, { type Contact, type Fact } from "../generic/facts";
import templates from "../generic/templates";

interface Facet extends Field {
  Facets?: Facet[];
}

/** Works out what a quick view card shows. */
const factSheet = {
  /** The card's title and the record's, with a colon between them. */
  headerOf(card: CardProperties): { title: string; subTitle?: string } {
    const info: HeaderInfo = card.entityType?.[`${lookup.UI}.HeaderInfo`] ?? {};
    const texts = [bindingTexts.ofSetting(card.title), values.rawTextOf(card, info.Title?.Value)];
    const subTitle =
      bindingTexts.ofSetting(card.subTitle) ?? (info.Description && templates.cellOf(card, info.Description).text);
    const joined = texts.filter(Boolean).join(": ");
    const paths = bindingTexts.pathsIn(joined);
    if (!paths.length) return { title: joined, subTitle };
    // The record comes, and changes, without the card being drawn again.
    const format = (...parts: unknown[]) => factSheet.tidy(String(bindingTexts.valueFor(joined, parts) ?? ""));
    return { title: bindingTexts.formatted(paths, formatters.addFormatFunction(format, "formatHeader")), subTitle };
  },

  /** Takes the colon from a header that lacks one of its two texts. */
  tidy: (header: string): string =>
    header.startsWith(":") ? header.slice(2) : header.at(-2) === ":" ? header.slice(0, -2) : header,

  groupsOf(card: CardProperties): { heading?: string; facts: Fact[] }[] {
    const flatten = (facet: Facet): Facet[] => facet.Facets?.flatMap(flatten) ?? [facet];
    return templates
      .demand<Facet[]>(card, card.annotationPath)
      .flatMap(flatten)
      .map((facet) => ({ heading: templates.labelOf(facet.Label), facts: factsOf(card, facet) }))
      .filter((group) => group.facts.length);
  },

  /** All that the sheet reads of its record. */
  pathsOf(card: CardProperties): string[] {
    const texts = factSheet.groupsOf(card).flatMap((group) => group.facts.flatMap(({ value, url }) => [value, url]));
    return [...Object.values(factSheet.headerOf(card)), ...texts].flatMap(bindingTexts.pathsIn);
  },
};

function factsOf(card: CardProperties, facet: Facet): Fact[] {
  const target = lookup.targetOf<Contact>(card, facet);
  if (target && "fn" in target) return facts.ofContact(card, target, facet.Label?.String);
  return lookup.fieldsOf(target).flatMap((record) => facts.ofRecord(card, record));
}

export default factSheet;
