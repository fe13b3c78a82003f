import items from "../annotations/items";
import navigationEntries from "../generic/navigationEntries";
import templates from "../generic/templates";

/** A card shows three columns, and on a dashboard one more for each further column that it spans. */
const NARROW = 3;
const WIDEST = 6;

/** The first columns hold the most important fields, and the most important data point as the last of them. */
export default templates.helper((card, template) => {
  const { fields, points } = templates.cellsOf(card);
  const leading = fields.slice(0, NARROW - 1);
  const cells = [...leading, ...points, ...fields.slice(leading.length)];
  const shown = NARROW + (card.cardLayout?.colSpan ?? 1) - 1;
  return {
    items: items.formatItems(template, templates.entitySetOf(card), card.annotationPath),
    type: navigationEntries.rowTypeOf(card),
    columns: cells.slice(0, card.layoutDetail === "dashboard" ? WIDEST : NARROW).map((cell, index) => ({
      ...cell,
      align: cell.number && index > 0 ? "End" : "Begin",
      styleClass: index < shown ? "vekTableColumnShow" : "vekTableColumnHide",
    })),
  };
});
