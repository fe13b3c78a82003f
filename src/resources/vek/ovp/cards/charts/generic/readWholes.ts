/*
 * Gives a pie or donut that shows only part of its records the totals of its first measure. It
 * builds the request for that number from the card's selection, has it read beside the chart, and
 * hands the measure a map from unit to total.
 */
import type Context from "vek/ui/model/Context";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import formatters from "../../annotations/formatters";
import items from "../../annotations/items";
import type { SelectionVariant } from "../../annotations/vocabulary";
import bindBeside from "../../generic/bindBeside";
import type Card from "../../generic/Card.controller";

/** A pie of only the largest parts has their shares of the whole, which a query tells without its dimensions. */
export default function readWholes(frame: VizFrame, card: Card): void {
  const dataset = frame.getDataset() as FlattenedDataset | null;
  const [model, entitySet, [measure]] = [card.getModel(), card.getEntitySet(), dataset?.getMeasures() ?? []];
  // A length in the data binding is the sign of a cut; `formatItems` writes one when the
  // presentation variant has `MaxItems`.
  const isCut = dataset?.getBindingInfo("data")?.length !== undefined;
  const isOfParts = ["donut", "pie"].includes(frame.getVizType());
  const { entityType, selectionAnnotationPath = "" } = card._getProperties();
  if (!isCut || !isOfParts || !measure || !model || !entitySet || entityType["vek:semantics"] !== "aggregate") return;

  const [path, unitPath] = [measure.getIdentity(), measure.getUnit()];
  const variant: SelectionVariant | undefined = entityType[selectionAnnotationPath];
  const text = items.getAggregateNumber(card._createTemplate(), entitySet, { Value: { Path: path } }, variant);
  // Totals of 100 in EUR and 50 in USD become two entries, EUR to 100 and USD to 50. A total that
  // gives no number counts as 0.
  const entryOf = (total: Context): [string, number] => [
    unitPath ? String(total.getProperty(unitPath) ?? "") : "",
    formatters.toNumber(total.getProperty(path)) ?? 0,
  ];
  bindBeside(model, text, frame.lifetime, (totals) => {
    // The answer comes later, when the chart may already have replaced its measure.
    if (!measure.bIsDestroyed) measure._setWholes(new Map(totals.map(entryOf)));
  });
}
