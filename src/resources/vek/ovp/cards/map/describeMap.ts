import bindingTexts from "../annotations/bindingTexts";
import items from "../annotations/items";
import lookup from "../annotations/lookup";
import values from "../annotations/values";
import type { Expression, Field, HeaderInfo } from "../annotations/vocabulary";
import templates from "../generic/templates";

const MOST_SPOTS = 100;

/** A spot's label is the street of its record's address, or else the record's title. */
export default templates.helper((card, template) => {
  const place = [card.latitudeAnnotationPath, card.longitudeAnnotationPath].map((term) => {
    const path = templates.demand<Field>(card, term).Value?.Path;
    if (!path) throw new Error(`"${term}" names no property`);
    return path;
  });
  const title = (card.entityType[`${lookup.UI}.HeaderInfo`] as HeaderInfo | undefined)?.Title?.Value;
  const street: Expression | undefined = card.entityType["com.vek.vocabularies.Communication.v1.Address"]?.street;
  const labelPath = street?.Path ?? title?.Path;
  const name = values.rawTextOf(card, title ?? street);
  const expand = items.expandFor(card, [...place, labelPath ?? "", ...bindingTexts.pathsIn(name)]);
  return {
    items: items.bindingText(template, templates.entitySetOf(card), { length: MOST_SPOTS, expand }),
    position: bindingTexts.formatted(place, ".formatterGeo"),
    label: labelPath && bindingTexts.formatted([labelPath], "._formatLabel"),
    name,
  };
});
