/*
 * Turns typed text into a filled suggestion list. _triggerSuggest waits for a pause in typing and
 * fires the suggest event; then _refreshListItems filters what the app has supplied, announces the
 * number of hits and has the popover opened or closed. Changes to the table's rows lead to the
 * same refresh. The steps are separate timers of the input's lifetime, so each one checks anew
 * whether it is still wanted. _bShouldRefreshListItems links them: typing sets it, and closing the
 * popup clears it.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Item from "vek/ui/core/Item";
import ListItem from "vek/ui/core/ListItem";
import setAttribute from "vek/ui/core/util/setAttribute";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import DisplayListItem from "../DisplayListItem";
import getText from "../helpers/getText";
import type Input from "../Input";
import List from "../List";
import type ListBase from "../ListBase";
import type ListItemBase from "../ListItemBase";
import type Popover from "../Popover";
import StandardListItem from "../StandardListItem";
import Table from "../Table";

/** A row of the suggestion list, with the item that it shows, or a row of the suggestion table. */
export type Entry = ListItemBase & { _oItem?: Item };

// biome-ignore lint/suspicious/noExplicitAny: an app's filter takes items or rows, whichever it supplies.
export type Filter = (typed: string, suggestion: any) => boolean;

const TYPING_PAUSE = 300;
/**
 * Hides the table inside the dialog when there is nothing to offer; a popover is closed instead.
 */
const HIDDEN = "vekMInputSuggestionTableHidden";
const LIST_SETTINGS = {
  width: "100%",
  showNoData: false,
  mode: "SingleSelectMaster",
  rememberSelections: false,
} as const;

/**
 * Cells without a getText method are skipped, so the first text may come from a later cell than
 * the first.
 */
const cellTexts = (row: ColumnListItem): string[] =>
  row.getCells().flatMap((cell) => (cell as { getText?(): string }).getText?.() ?? []);

/**
 * Both texts get a leading blank, and runs of white space shrink to one, so a match can only start
 * where a word does: "yo" and "new y" fit "New York", but "ork" does not. An empty beginning fits
 * everything.
 */
function hasWordThatBegins(text: string, beginning: string): boolean {
  const words = (phrase: string) => ` ${phrase.toLowerCase().replace(/\s+/g, " ")}`;
  return words(text).includes(words(beginning));
}

/** Asks the app for suggestions, and fills the list or table with those that fit the typed text. */
const suggestionList = {
  _DEFAULTFILTER: (typed: string, item: Item): boolean => hasWordThatBegins(item.getText(), typed),

  // One cell has to match by itself; typed words that are spread over two cells do not fit.
  _DEFAULTFILTER_TABULAR: (typed: string, row: ColumnListItem): boolean =>
    cellTexts(row).some((text) => hasWordThatBegins(text, typed)),

  _DEFAULTRESULT_TABULAR: (row: ColumnListItem): string => cellTexts(row)[0] ?? "",

  /** @param filter Gets the typed text and an item or row, and says whether to show it. Nothing means the default. */
  setFilterFunction(this: Input, filter?: Filter | null): Input {
    // The default depends on whether the table exists at the time of the call, which is why
    // _getSuggestionsTable calls this again.
    this._fnFilter = filter ?? (this._hasTabularSuggestions() ? this._DEFAULTFILTER_TABULAR : this._DEFAULTFILTER);
    return this;
  },

  /** @param toText Gives the field's text for a chosen row. By default that is the first text among its cells. */
  setRowResultFunction(this: Input, toText?: ((row: ColumnListItem) => string) | null): Input {
    this._fnRowResultFilter = toText ?? this._DEFAULTRESULT_TABULAR;
    return this;
  },

  _hasTabularSuggestions(this: Input): boolean {
    // Reads the field, because _getSuggestionsTable would create the table and so make the input
    // tabular.
    return this._oSuggestionTable !== undefined;
  },

  _createSuggestionList(this: Input): void {
    // A table that is already there counts too, since _showInPopup keeps it in the same field.
    if (this._oList) return;
    const itemPress = (event: VekEvent) => this._chooseEntry(event.getParameter("listItem"));
    this._showInPopup(new List(`${this.getId()}-popup-list`, { ...LIST_SETTINGS, showSeparators: "None", itemPress }));
  },

  _getSuggestionsTable(this: Input): Table {
    if (this._oSuggestionTable) return this._oSuggestionTable;
    const itemPress = (event: VekEvent) => this._chooseEntry(event.getParameter("listItem"));
    const table = new Table(`${this.getId()}-popup-table`, { ...LIST_SETTINGS, itemPress }).setParent(this, null, true);
    table._attachModifyAggregation("items", null, (event: VekEvent) => {
      // Rows have to be something other than "Inactive" to be reached or chosen.
      if (event.getParameter("type") === "insert") event.getParameter("object").setType("Active");
      this._onSuggestionsChange();
    });
    this._oSuggestionTable = table;
    // Needs the table to be stored already. A filter that the app has set stays.
    if (this._fnFilter === this._DEFAULTFILTER) this.setFilterFunction();
    this._oList?.destroy();
    this._showInPopup(table);
    return table;
  },

  _onSuggestionsChange(this: Input): void {
    // Rows that go away with the input must not start another refresh.
    if (this._bIsBeingDestroyed) return;
    this._bShouldRefreshListItems = true;
    this._refreshItemsDelayed();
  },

  _triggerSuggest(this: Input, text?: string | null): void {
    const suggestValue = text ?? "";
    // Comes before the length check, so that text which has become too short also stops the
    // earlier request.
    this.cancelPendingSuggest();
    this._forgetEntry();
    this._bShouldRefreshListItems = true;
    if (suggestValue.length < this.getStartSuggestion()) {
      this._offerNothing();
      return;
    }
    this.lifetime.start("suggest", TYPING_PAUSE, () => {
      // Cleared just before the event, so that afterwards it tells whether something set it
      // meanwhile; in that case no refresh is started from here. The handler may also have
      // destroyed the input.
      this._bBindingUpdated = false;
      this.fireSuggest({ suggestValue });
      if (!this._bBindingUpdated && !this.bIsDestroyed) this._refreshItemsDelayed();
    });
  },

  cancelPendingSuggest(this: Input): void {
    this.lifetime.cancel("suggest");
  },

  _refreshItemsDelayed(this: Input): void {
    // Runs after the current call, so an app that adds several items in one go is done by then.
    this.lifetime.start("refresh", 0, () => this._refreshListItems());
  },

  _refreshListItems(this: Input): void {
    this._iPopupListSelectedIndex = -1;
    const isInUse = this._bUseDialog ? this.isActive() : this.getDomRef()?.classList.contains("vekMInputFocused");
    // A refresh that comes after the popup was closed, or after the user has left the field, must
    // not bring the suggestions back.
    if (!this.getShowSuggestion() || !this._bShouldRefreshListItems || !isInUse) return;
    // The old entries have to be gone first, because new ones derive their ids from the items and
    // would clash with them.
    this._clearEntries();
    // Read afresh, as the text may have changed since the refresh was requested; hence the second
    // length check.
    const typed = this._getInputValue();
    if (typed.length < this.getStartSuggestion()) {
      this._offerNothing();
      return;
    }

    const passes = (suggestion: Item | ColumnListItem) =>
      !this.getFilterSuggests() || this._fnFilter(typed, suggestion);
    const hits = this._oSuggestionTable ? filterRows(this._oSuggestionTable, passes) : addEntries(this, passes);
    this._announceHits(hits);
    if (this._bUseDialog) this._oSuggestionTable?.toggleStyleClass(HIDDEN, hits === 0);
    else this.lifetime.start("popover", 0, () => showPopover(this, hits > 0));
  },

  _offerNothing(this: Input): void {
    this._clearEntries();
    this._announceHits();
    if (this._bUseDialog) this._oSuggestionTable?.addStyleClass(HIDDEN);
    else showPopover(this, false);
  },

  _clearEntries(this: Input): void {
    this._forgetEntry();
    // List entries are made anew for each refresh, but table rows are the app's and are only
    // hidden or shown.
    if (!this._hasTabularSuggestions()) this._oList?.destroyItems();
  },

  /** Without a number, nothing is said. */
  _announceHits(this: Input, hits?: number): void {
    // 0 and 1 pick their own text, and a higher number such as 5 runs past the array and gets the
    // general one.
    const key = ["INPUT_SUGGESTIONS_NO_HIT", "INPUT_SUGGESTIONS_ONE_HIT"][hits ?? 0] ?? "INPUT_SUGGESTIONS_MORE_HITS";
    this.$("SuggDescr").text(hits === undefined ? "" : getText(key, [hits]));
    setAttribute(this._getInput(), "aria-haspopup", Boolean(hits) && "true");
  },
};

/**
 * Filtering also sets each row's visibility, so rows hidden for an earlier text come back when
 * they fit again.
 */
function filterRows(table: ListBase, passes: (row: ColumnListItem) => boolean): number {
  const rows = table.getItems() as ColumnListItem[];
  return rows.filter((row) => row.setVisible(Boolean(passes(row))).getVisible()).length;
}

function addEntries(input: Input, passes: (item: Item) => boolean): number {
  const items = input.getSuggestionItems();
  // The first item decides the layout for all of them. Without items this is false, and no entry
  // is made.
  const hasTwoTexts = items[0] instanceof ListItem;
  const hits = items.filter(passes);
  for (const item of hits) {
    const entry: Entry = hasTwoTexts
      ? new DisplayListItem(`${item.getId()}-dli`)
          .setLabel(item.getText())
          .setValue((item as ListItem).getAdditionalText?.())
      : new StandardListItem(`${item.getId()}-sli`).setTitle(item.getText());
    entry._oItem = item;
    // A disabled item is shown and counted as a hit, but cannot be chosen.
    entry.setType(item.getEnabled() ? "Active" : "Inactive");
    entry.addEventDelegate({ ontouchstart: (event: ControlEvent) => event.setMarked("cancelAutoClose") });
    input._oList?.addItem(entry);
  }
  return hits.length;
}

function showPopover(input: Input, isWanted: boolean): void {
  const popover = input._oSuggestionPopup as Popover | undefined;
  // Drops an opening that is still waiting, which would otherwise undo a close.
  input.lifetime.cancel("popover");
  if (!isWanted) popover?.close();
  else if (input._getInput() === document.activeElement) {
    // Done at each opening, since the field's width may have changed.
    input._resizePopup();
    popover?.openBy(input);
  }
}

export default suggestionList;
