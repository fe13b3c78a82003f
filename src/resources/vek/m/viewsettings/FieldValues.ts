/*
 * Shows the values of one field as rows of a list and carries the user's choice over to the items
 * behind them. Showing a field rebuilds the rows and then applies the search; a choice, from a row
 * or from "select all", marks the items, refreshes the checkbox and then tells the owner. Whether
 * several values can be chosen is kept in the list's mode, which the other methods read.
 */
import CheckBox from "../CheckBox";
import getText from "../helpers/getText";
import searchPattern from "../helpers/searchPattern";
import type List from "../List";
import type ListItemBase from "../ListItemBase";
import SearchField from "../SearchField";
import type StandardListItem from "../StandardListItem";
import type ToggleButton from "../ToggleButton";
import Toolbar from "../Toolbar";
import type ViewSettingsItem from "../ViewSettingsItem";
import choices from "./choices";

interface Settings {
  selectAllId?: string;
  /** While it is pressed, only selected values are shown. */
  onlySelected?: ToggleButton;
  createEntry(value: ViewSettingsItem): StandardListItem;
  /** The user has chosen values or taken some back. */
  onChoice(): void;
}

/**
 * The values of one field, among which the user chooses. Where several can be chosen, there is a search, and "select
 * all" for those that it leaves.
 */
export default class FieldValues {
  readonly searchField = new SearchField().addStyleClass("vekMVSDFilterSearchField");
  readonly selectAll: CheckBox;
  private readonly toolbar: Toolbar;

  constructor(
    readonly list: List,
    private readonly settings: Settings,
  ) {
    this.selectAll = new CheckBox(settings.selectAllId ?? null, {
      text: getText("SELECT_ALL_VALUES"),
      select: (event) => this.choose(list.getVisibleItems(), event.getParameter("selected")),
    });
    this.toolbar = new Toolbar({ content: [this.selectAll] }).addStyleClass("vekMVSDFilterHeaderToolbar");
    this.searchField.attachLiveChange(() => this.narrow());
    settings.onlySelected?.attachPress(() => this.narrow());
    list.setIncludeItemInSelection(true).attachSelectionChange((event) => {
      this.choose(event.getParameter("listItems"), event.getParameter("selected"));
    });
  }

  show(field: ViewSettingsItem | undefined): void {
    const several = choices.allowsSeveral(field);
    this.list.destroyItems().setMode(several ? "MultiSelect" : "SingleSelectLeft");
    this.list.setHeaderToolbar(several ? this.toolbar : null);
    for (const value of choices.valuesOf(field)) this.list.addItem(this.settings.createEntry(value));
    // The search text may be left from the field before, so it has to be applied to the new rows
    // too.
    this.narrow();
  }

  private choose(entries: ListItemBase[], selected: boolean): void {
    const values = entries.map(choices.itemOf);
    if (this.list.getMode() === "MultiSelect") for (const value of values) choices.mark(value, selected);
    else choices.markOnly(values[0], choices.valuesOf(values[0].getParent() as ViewSettingsItem));
    this.showWhetherAll();
    this.settings.onChoice();
  }

  /** Hides what the search does not find. */
  narrow(search = this.searchField.getValue()): void {
    const pattern = searchPattern(search);
    // With a single choice the button has no effect, even while pressed.
    const onlySelected = this.list.getMode() === "MultiSelect" && this.settings.onlySelected?.getPressed();
    for (const entry of this.list.getItems() as StandardListItem[]) {
      // Only the visibility changes: a chosen value that the search hides stays chosen.
      entry.setVisible(pattern.test(entry.getTitle()) && (entry.getSelected() || !onlySelected));
    }
    this.showWhetherAll();
  }

  showWhetherAll(): void {
    const isAny = this.list.getVisibleItems().length > 0;
    // Without visible rows there is nothing to select, so the checkbox is disabled.
    this.selectAll.setEnabled(isAny)._showShare(this.list._oSelection.share());
  }

  destroy(): void {
    // The toolbar is destroyed by itself, since with a single choice it is not in the list. The
    // checkbox goes with it.
    for (const control of [this.searchField, this.list, this.toolbar]) control.destroy();
  }
}
