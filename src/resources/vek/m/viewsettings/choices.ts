import type ListItemBase from "../ListItemBase";
import StandardListItem from "../StandardListItem";
import ViewSettingsCustomItem from "../ViewSettingsCustomItem";
import ViewSettingsFilterItem from "../ViewSettingsFilterItem";
import type ViewSettingsItem from "../ViewSettingsItem";

export type ItemEvent = { getParameter(name: string): unknown; getParameters(): object };

/** What the view settings dialog and the popover both do with their items, and with the rows that show them. */
const choices = {
  TAB_ICONS: { sort: "vek-icon://sort", group: "vek-icon://group-2", filter: "vek-icon://filter" },

  valuesOf: (field?: ViewSettingsItem): ViewSettingsItem[] =>
    field instanceof ViewSettingsFilterItem ? field.getItems() : [],

  allowsSeveral: (field?: ViewSettingsItem): boolean =>
    field instanceof ViewSettingsFilterItem && field.getMultiSelect(),

  countOf: (field: ViewSettingsItem): number =>
    field instanceof ViewSettingsCustomItem
      ? field.getFilterCount()
      : choices.valuesOf(field).filter((value) => value.getSelected()).length,

  /** The chosen values of all fields. A field without values counts as one. */
  chosenFilters: (fields: ViewSettingsItem[]): ViewSettingsItem[] =>
    fields
      .flatMap((field) => (field instanceof ViewSettingsFilterItem ? field.getItems() : field))
      .filter((item) => item.getSelected()),

  /** Asks for no drawing; the item's listeners hear of it. */
  mark(item: ViewSettingsItem, selected: boolean): void {
    if (item.getSelected() === selected) return;
    item.setProperty("selected", selected, true);
    // What another choice has replaced filters no more.
    if (!selected && item instanceof ViewSettingsCustomItem) item.setProperty("filterCount", 0, true);
  },

  markOnly(chosen: ViewSettingsItem | undefined, items: ViewSettingsItem[]): void {
    for (const item of items) if (item !== chosen) choices.mark(item, false);
    if (chosen) choices.mark(chosen, true);
  },

  createEntry: (id: string, item: ViewSettingsItem): StandardListItem =>
    new StandardListItem(id, { type: "Active", selected: item.getSelected() })
      .setTitle(item.getText())
      .data("item", item),

  itemOf: (entry: ListItemBase) => entry.data("item") as ViewSettingsItem,
};

export default choices;
