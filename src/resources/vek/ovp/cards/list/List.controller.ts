import type CustomListItem from "vek/m/CustomListItem";
import type List from "vek/m/List";
import type { VekEvent } from "vek/ui/base/Event";
import type View from "vek/ui/core/mvc/View";
import type ListBinding from "vek/ui/model/ListBinding";
import AnnotationHelper from "../AnnotationHelper";
import lookup from "../annotations/lookup";
import extendCard from "../generic/extendCard";
import barLength from "./barLength";

export default extendCard({
  /** A formatter runs on the control that it formats for; this one is tied to the controller. */
  _formatBar: undefined as ((value: unknown) => number) | undefined,

  connectToView(view: View): void {
    this.oView = view;
    this._formatBar = (value) => Math.max(this.normalizeValueToPercentage(value), 0);
  },

  getCardItemsBinding(): ListBinding | undefined {
    return this.byId<List>("ovpList")?.getBinding<ListBinding>("items");
  },

  onListItemPress(event: VekEvent): void {
    this._navigateFromItem(event);
  },

  /** A row that has stayed may now stand beside a larger one. */
  onListUpdated(): void {
    this._followItems();
    for (const row of this.byId<List>("ovpList")?.getItems() ?? []) {
      (row as CustomListItem).getContent().at(-1)?.updateProperty("percentValue");
    }
  },

  normalizeValueToPercentage(value: unknown): number {
    const card = this._getProperties();
    const [place, collection] = [lookup.placeOf(card), lookup.fieldsOf(card.entityType[card.annotationPath ?? ""])];
    if (AnnotationHelper.isFirstDataPointPercentageUnit(place, collection)) return barLength.ofPercentage(value);
    const path = AnnotationHelper.getFirstDataPointValue(place, collection) ?? "";
    const rows = this.getCardItemsBinding()?.getCurrentContexts() ?? [];
    return barLength.among(
      value,
      rows.map((row) => row.getProperty(path)),
    );
  },
});
