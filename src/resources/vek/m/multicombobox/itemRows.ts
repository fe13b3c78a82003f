/*
 * Builds the picker's list and keeps its rows in step with the items of the box. An item holds its
 * row as custom data, while the way back from a row is a search through the items. Filtering flags
 * the items and then adjusts the visibility of their rows. Ticks changed in the list are passed on
 * as selections or removals, and key handlers lead from the rows back to the text field.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Item from "vek/ui/core/Item";
import type { ControlEvent } from "vek.util.events";
import sharedText from "../helpers/sharedText";
import List from "../List";
import type ListItemBase from "../ListItemBase";
import type MultiComboBox from "../MultiComboBox";
import StandardListItem from "../StandardListItem";
import itemSteps, { type FilteredItem } from "../select/itemSteps";
import markWidestRow from "./markWidestRow";

/**
 * The custom data key under which an item holds its row.
 */
const ROW = "vekMComboBoxBaseListItem";

/** The list in the picker of a multi combo box: one row with a tick for each item. */
const itemRows = {
  createList(this: MultiComboBox): List {
    // Has to exist before rows are made, as _decorateListItem() attaches it to each of them.
    this._oListItemEnterEventDelegate = {
      // Enter settles on a row; it never takes the tick away.
      onvekenter: (event) => (event.srcControl as ListItemBase).getSelected() && event.setMarked(),
    };
    this._oList = new List({
      width: "100%",
      mode: "MultiSelect",
      includeItemInSelection: true,
      rememberSelections: false,
      showSeparators: "None",
      busyIndicatorDelay: 0,
      ariaLabelledBy: sharedText("SELECT_OPTIONS"),
    })
      .addStyleClass("vekMComboBoxBaseList vekMMultiComboBoxList")
      .attachSelectionChange(this._handleSelectionLiveChange, this)
      .attachItemPress(this._handleItemPress, this)
      .addEventDelegate({
        onBeforeRendering: () => markWidestRow(this._oList),
        onAfterRendering: () => this.onAfterRenderingList(),
        ontap: () => this._handleItemTap(),
      });
    this._oList.addDelegate(waysBackToField(this), true);
    return this._oList;
  },

  _fillList(this: MultiComboBox, items: Item[]): void {
    for (const item of items) {
      const row = this._mapItemToListItem(item) as StandardListItem;
      // The tick comes from the box's selection, which is the authority here; the list itself is
      // told not to remember any.
      this._oList.addItem(row.setSelected(this.isItemSelected(item)));
    }
  },

  _mapItemToListItem(this: MultiComboBox, item?: Item | null): StandardListItem | null {
    if (!item) return null;
    const row = new StandardListItem({ type: "Active", visible: itemSteps.isSelectable(item) })
      .addStyleClass("vekMMultiComboBoxItem")
      .toggleStyleClass("vekMMultiComboBoxItemSelected", this.isItemSelected(item))
      .setTooltip(item.getTooltip_Text())
      .setTitle(item.getText());
    // Replaces the link to a former row. Only the row mapped last is found by getListItem(), and
    // an older one no longer leads back to the item.
    item.data(ROW, null).data(ROW, row);
    this._decorateListItem(row);
    return row;
  },

  _decorateListItem(this: MultiComboBox, row: ListItemBase): void {
    row.addDelegate(this._oListItemEnterEventDelegate, true, this, true);
  },

  getListItem: (item?: Item | null): StandardListItem | null => item?.data(ROW) ?? null,

  // Compares row objects, not texts, so items with the same text are kept apart. Null means that
  // no item holds this row.
  _getItemByListItem(this: MultiComboBox, row: ListItemBase): Item | null {
    return this.getItems().find((item) => this.getListItem(item) === row) ?? null;
  },

  // A row can take the focus only once it is drawn, so the wanted index waits here. It then goes
  // back to -1, which matches no row, and later renderings leave the focus alone.
  onAfterRenderingList(): void {
    const box = this as unknown as MultiComboBox;
    box._oList.getItems()[box._iFocusedIndex]?.focus();
    box._iFocusedIndex = -1;
  },

  setSelectable(this: MultiComboBox, item: FilteredItem, isSelectable: boolean): void {
    // Set even if the item has no row yet, and before itemSteps is asked what the row should show.
    item.bVisible = isSelectable;
    const [row, picker] = [this.getListItem(item), this.getPicker()];
    const isShown = itemSteps.isSelectable(item);
    // Rows that already show the right state are left alone, so a filter that changes nothing does
    // not force the picker to be drawn again.
    if (!row || row.getVisible() === isShown) return;
    row.setVisible(isShown);
    // The next opening may come before the row is drawn.
    if (picker) picker.oPopup._bStaysDrawn = false;
  },

  filterItems(this: MultiComboBox, items: Item[], text: string): void {
    const onlySelected = this._getFilterSelectedButton()?.getPressed();
    for (const item of items) {
      // Both conditions must hold: with the button pressed and "be" typed, an item "Berlin" stays
      // only if it is selected.
      this.setSelectable(item, this._oTyping.isBegunBy(item, text) && (!onlySelected || this.isItemSelected(item)));
    }
    markWidestRow(this._oList);
  },

  // Lifts the filter by text and the one by selection alike, without regard to the button's state.
  clearFilter(): void {
    const box = this as unknown as MultiComboBox;
    for (const item of box.getItems()) box.setSelectable(item, true);
    markWidestRow(box._oList);
  },

  _handleSelectionLiveChange(this: MultiComboBox, event: VekEvent): void {
    // One changed row or several are brought into the same form, so the loop serves both.
    const rows: ListItemBase[] = event.getParameter("listItems") ?? [event.getParameter("listItem")];
    // Taken before the loop, whose selection calls may change the typing state. It is written back
    // to the field afterwards.
    const typed = this._oTyping.acceptedText;
    for (const row of rows) {
      const item = this._getItemByListItem(row);
      if (!item || row.getType() === "Inactive") continue;
      // The list has changed the tick itself by now, which listItemUpdated passes on.
      const change = { item, fireChangeEvent: true, suppressInvalidate: true, listItemUpdated: true };
      this.fireChangeEvent(item.getText());
      if (event.getParameter("selected")) this.setSelection(change);
      else this.removeSelection(change);
    }
    this.setValue(typed);
    // With several changed rows, no single one is the place to go on from, so the focus stays.
    if (this.isOpen() && rows.length === 1) rows[0].focus();
  },

  /** Turning to the list gives up a text that Enter has refused. */
  _handleItemTap(this: MultiComboBox): void {
    this._oTyping.giveUpRefusedText();
  },

  _handleItemPress(this: MultiComboBox, event: VekEvent): void {
    // After a press on the third item, Down in the field looks for the next one from there, not
    // from the item shown before.
    this._oTyping.continueFrom(this._getItemByListItem(event.getParameter("listItem")));
  },
};

/** The keys that lead out of the list. */
function waysBackToField(box: MultiComboBox): Record<string, (event: ControlEvent) => void> {
  const leave = () => {
    // In a dialog these keys neither move the focus nor close the picker.
    if (box.isPickerDialog()) return;
    box.focus();
    box.close();
  };
  return {
    onvekenter: leave,
    onvektabnext: leave,
    onvektabprevious: leave,
    onvekshow: (event) => box.onvekshow(event),
    onvekhide: (event) => box.onvekshow(event),
    onvekup(event) {
      // Hidden rows do not count: if a filter hides the first two, the third one leads up to the
      // field.
      if (event.srcControl !== box._oList.getVisibleItems()[0]) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      box._oTyping.field.focus();
    },
    onkeydown({ key, ctrlKey, metaKey }) {
      // "a" and Backspace go on in the field, while "ArrowDown" and a blank stay with the list.
      // The focus moves on keydown, before the browser enters the character, so that the character
      // lands in the field.
      if (/^(\S|Backspace)$/u.test(key) && !ctrlKey && !metaKey) box._oTyping.field.focus();
    },
  };
}

export default itemRows;
