import showing from "vek/ui/base/showing";
import ViewSettingsCustomItem from "../ViewSettingsCustomItem";
import type ViewSettingsItem from "../ViewSettingsItem";
import choices, { type ItemEvent } from "./choices";

/** What was selected before the user began to choose. What data bring meanwhile counts as if it had been there. */
export default class FormerChoices {
  private readonly selected: Map<ViewSettingsItem, boolean>;
  private readonly counts: Map<ViewSettingsCustomItem, number>;

  constructor(items: ViewSettingsItem[]) {
    this.selected = new Map(items.map((item) => [item, item.getSelected()]));
    const custom = items.filter((item) => item instanceof ViewSettingsCustomItem);
    this.counts = new Map(custom.map((item) => [item, item.getFilterCount()]));
  }

  /** @param event Of an item that has changed. */
  note(event: ItemEvent): void {
    if (event.getParameter("propertyKey") !== "selected") return;
    const item = event.getParameter("changedItem") as ViewSettingsItem;
    if (showing.isUnderWay()) this.selected.set(item, item.getSelected());
    else if (!this.selected.has(item)) this.selected.set(item, !item.getSelected());
  }

  /** Takes back what the user has done. */
  restore(): void {
    const items = [...this.selected].filter(([item]) => !item.bIsDestroyed);
    // The last one that is selected among items that exclude each other prevails.
    for (const isSelected of [false, true]) {
      for (const [item, was] of items) if (was === isSelected) choices.mark(item, was);
    }
    for (const [item, count] of this.counts) if (!item.bIsDestroyed) item.setProperty("filterCount", count, true);
  }
}
