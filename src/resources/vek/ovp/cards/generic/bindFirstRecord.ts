import type ListBinding from "vek/ui/model/ListBinding";
import items from "../annotations/items";
import bindBeside from "./bindBeside";
import type Card from "./Card.controller";

/**
 * For a card that shows one record: makes the first that passes its filters the view's context, also after a refresh.
 * @param paths Those that the card shows.
 */
export default function bindFirstRecord(card: Card, paths: string[]): ListBinding | undefined {
  const [view, model, entitySet] = [card.getView(), card.getModel(), card.getEntitySet()];
  if (!model || !entitySet) return undefined;
  const expand = items.expandFor(card._getProperties(), paths);
  const text = items.bindingText(card._createTemplate(), entitySet, { length: 1, expand });
  return bindBeside(model, text, view.lifetime, ([first]) => view.setBindingContext(first));
}
