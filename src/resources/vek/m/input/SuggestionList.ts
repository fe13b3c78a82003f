import type { VekEvent } from "vek/ui/base/Event";
import type Item from "vek/ui/core/Item";
import ListItem from "vek/ui/core/ListItem";
import setAttribute from "vek/ui/core/util/setAttribute";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import DisplayListItem from "../DisplayListItem";
import type Input from "../Input";
import List from "../List";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import StandardListItem from "../StandardListItem";
import Table from "../Table";

/** A row of the suggestion list, with the item that it shows, or a row of the suggestion table. */
export type SuggestionRow = ListItemBase & { _oItem?: Item };

// biome-ignore lint/suspicious/noExplicitAny: an app's filter takes items or rows, whichever it supplies.
export type Filter = (typed: string, suggestion: any) => boolean;
export type RowText = (row: ColumnListItem) => string;

interface Listener {
  /** The list has been made, or the table in its place. */
  created(): void;
  pressed(entry: SuggestionRow): void;
  rowsChanged(): void;
}

const SETTINGS = { width: "100%", showNoData: false, mode: "SingleSelectMaster", rememberSelections: false } as const;

/** The entries that an input offers, in a list for items or in a table for rows, and the one that the keys have led to. */
export default class SuggestionList {
  /** The app's own; without them the input's defaults hold. */
  filter?: Filter | null;
  rowText?: RowText | null;

  private list?: List;
  private table?: Table;
  /** -1 for none. */
  private reachedIndex = -1;

  constructor(
    private readonly input: Input,
    private readonly listener: Listener,
  ) {}

  get control(): ListBase | undefined {
    return this.table ?? this.list;
  }

  get isTabular(): boolean {
    return this.table !== undefined;
  }

  private get entries(): SuggestionRow[] {
    return this.control?.getItems() ?? [];
  }

  createList(): void {
    if (this.control) return;
    this.list = new List(`${this.input.getId()}-popup-list`, { ...this.settings(), showSeparators: "None" });
    this.listener.created();
  }

  /** Makes the table on first use, and from then on there is no list. */
  getTable(): Table {
    if (this.table) return this.table;
    const table = new Table(`${this.input.getId()}-popup-table`, this.settings()).setParent(this.input, null, true);
    table._attachModifyAggregation("items", null, (event: VekEvent) => {
      if (event.getParameter("type") === "insert") event.getParameter("object").setType("Active");
      this.listener.rowsChanged();
    });
    this.list?.destroy();
    this.list = undefined;
    this.table = table;
    this.listener.created();
    return table;
  }

  private settings() {
    return { ...SETTINGS, itemPress: (event: VekEvent) => this.listener.pressed(event.getParameter("listItem")) };
  }

  /** Shows what fits the text. @returns How many entries that are. */
  fill(typed: string): number {
    const { input, table } = this;
    const filter: Filter = this.filter ?? (table ? input._DEFAULTFILTER_TABULAR : input._DEFAULTFILTER);
    const fits = (suggestion: object) => !input.getFilterSuggests() || Boolean(filter.call(input, typed, suggestion));
    if (table) return this.entries.filter((row) => row.setVisible(fits(row)).getVisible()).length;

    const items = input.getSuggestionItems();
    const create = items[0] instanceof ListItem ? createWithTwoTexts : createWithOneText;
    const hits = items.filter(fits);
    // Items that come along with their field's row are reported to nobody.
    if (hits.length) this.createList();
    for (const item of hits) {
      const entry: SuggestionRow = create(item);
      entry._oItem = item;
      entry.setType(item.getEnabled() ? "Active" : "Inactive");
      entry.addEventDelegate({ ontouchstart: (event: ControlEvent) => event.setMarked("cancelAutoClose") });
      this.list?.addItem(entry);
    }
    return hits.length;
  }

  /** The rows are the app's and stay, so a table without hits is hidden where its popup stays open. */
  hideTable(isHidden: boolean): void {
    this.table?.toggleStyleClass("vekMInputSuggestionTableHidden", isHidden);
  }

  clear(): void {
    this.deselect();
    this.list?.destroyItems();
  }

  /** The app may have made its items anew since the list was filled. */
  itemOf({ _oItem: shown }: SuggestionRow): Item | undefined {
    if (!shown?.bIsDestroyed) return shown;
    const isSame = (item: Item) => item.getKey() === shown.getKey() && item.getText() === shown.getText();
    return this.input.getSuggestionItems().find(isSame) ?? shown;
  }

  textOf(entry: SuggestionRow): string {
    return entry._oItem?.getText() ?? this.textOfRow(entry as ColumnListItem);
  }

  textOfRow(row: ColumnListItem): string {
    return (this.rowText ?? this.input._DEFAULTRESULT_TABULAR).call(this.input, row);
  }

  /** Selects the entry that lies so many further, or the first. Those that can't be chosen don't count. */
  walk(distance: number): SuggestionRow | undefined {
    const { entries, input } = this;
    const stops = entries.filter((entry) => input._isSuggestionItemSelectable(entry));
    const from = stops.indexOf(entries[this.reachedIndex]);
    const entry = stops[Math.min(Math.max(from < 0 ? 0 : from + distance, 0), stops.length - 1)];
    if (!entry) return undefined;

    this.deselect();
    this.reachedIndex = entries.indexOf(entry);
    entry.setSelected(true);
    setAttribute(input._getInput(), "aria-controls", this.control?.getId());
    setAttribute(input._getInput(), "aria-activedescendant", entry.getId());
    input._scrollToItem(this.reachedIndex);
    return entry;
  }

  scrollTo(index: number): void {
    this.entries[index]?.getDomRef()?.scrollIntoView({ block: "nearest" });
  }

  get selected(): SuggestionRow | undefined {
    const entry = this.control?.getSelectedItem();
    return entry && this.input._isSuggestionItemSelectable(entry) ? entry : undefined;
  }

  get isWalking(): boolean {
    return this.reachedIndex >= 0;
  }

  /** @returns The entry that the keys had led to. It stays selected. */
  endWalk(): SuggestionRow | undefined {
    const index = this.reachedIndex;
    this.reachedIndex = -1;
    return index < 0 ? undefined : this.entries[index];
  }

  deselect(): void {
    this.endWalk();
    if (!this.control) return;
    this.control.removeSelections(true);
    this.input.$("inner").removeAttr("aria-activedescendant aria-controls");
  }

  destroy(): void {
    this.control?.destroy();
  }
}

function createWithOneText(item: Item): ListItemBase {
  return new StandardListItem(`${item.getId()}-sli`).setTitle(item.getText());
}

function createWithTwoTexts(item: Item): ListItemBase {
  const additional = (item as ListItem).getAdditionalText?.();
  return new DisplayListItem(`${item.getId()}-dli`).setLabel(item.getText()).setValue(additional);
}
