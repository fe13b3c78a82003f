import bindingTexts from "../annotations/bindingTexts";
import items from "../annotations/items";
import lookup from "../annotations/lookup";
import navigationEntries from "../generic/navigationEntries";
import templates from "../generic/templates";

/** A row's lines have the data fields at their start; the data points, and fields left over, stand at their end. */
export default templates.helper((card, template) => {
  const { fields, points } = templates.cellsOf(card);
  const [barPoint] = lookup.dataPointsOf(card, lookup.fieldsOf(card.entityType[card.annotationPath ?? ""]));
  const barPath = card.listFlavor === "bar" ? barPoint?.Value?.Path : undefined;
  const count = (card.listType === "extended" ? 3 : 2) - (barPath ? 1 : 0);
  const ends = [...points, ...fields.slice(count)];
  const lines = Array.from({ length: count }, (_, index) => ({ start: fields[index], end: ends[index] }));
  return {
    items: items.formatItems(template, templates.entitySetOf(card), card.annotationPath),
    type: navigationEntries.rowTypeOf(card),
    lines: lines.filter(({ start, end }) => start || end),
    separators: barPath ? "None" : "Inner",
    bar: barPath && bindingTexts.formatted([barPath], "._formatBar"),
    barState: points[0]?.state,
  };
});
