import BindingParser from "vek/ui/base/BindingParser";
import type { BindingInfo } from "vek/ui/base/bindingInfo";
import type ListBinding from "vek/ui/model/ListBinding";
import items from "../annotations/items";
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
  const { path = "", sorter, filters, parameters } = BindingParser.complexParser(text) as BindingInfo;
  const binding = model.bindList(path, undefined, sorter, filters, parameters);
  const update = () => {
    const contexts = binding.getContexts(0, 1);
    if (!contexts.dataRequested) view.setBindingContext(contexts[0]);
  };
  binding.attachChange(update);
  binding.attachRefresh(update);
  view.lifetime.own(() => {
    binding.detachChange(update);
    binding.destroy();
  });
  binding.initialize();
  return binding;
}
