/*
 * Mirrors the popover's sort, group and filter items into lists, one list for each kind and one
 * for the values of a field. Changes to the items arrive through _onItemsChange and the item
 * listeners and are repeated on the entries. Choices go the other way: an entry's id leads back to
 * its item, which is marked and then reported through an event that also closes the popover. Lists
 * are made when first needed, and the entries that remove a filter or grouping come and go with
 * the choices.
 */
import ElementRegistry from "vek/ui/core/ElementRegistry";
import log from "vek.util.log";
import childChange, { type ChildEvent } from "../helpers/childChange";
import List from "../List";
import type ListItemBase from "../ListItemBase";
import StandardListItem from "../StandardListItem";
import ViewSettingsCustomItem from "../ViewSettingsCustomItem";
import type ViewSettingsItem from "../ViewSettingsItem";
import type ViewSettingsPopover from "../ViewSettingsPopover";
import choices, { type ItemEvent } from "./choices";
import FieldValues from "./FieldValues";

/**
 * These words are also parts of names: "sort" leads to the aggregation sortItems, the member
 * _sortList and the event sortSelected.
 */
export type Kind = "sort" | "filter" | "group";
export type PageKey = Kind | "filterDetail";

/** An entry's id is its item's, then this, then its kind. */
const SEPARATOR = "-vsp-";

/**
 * "groupItems" gives "group". A name without that ending passes unchanged, since the cast checks
 * nothing.
 */
const kindOf = (aggregation: string) => aggregation.replace(/Items$/, "") as Kind;
const hasDetails = (field: ViewSettingsItem) =>
  choices.valuesOf(field).length > 0 || (field instanceof ViewSettingsCustomItem && field.getCustomControl() !== null);

/**
 * The filter entry of item "f1" is "f1-vsp-filter". The kind keeps apart the ids of lists that
 * exist side by side.
 */
const entryIdOf = (item: ViewSettingsItem, key: PageKey): string => item.getId() + SEPARATOR + key;

/** The members with which the view settings popover mirrors its items into lists, and hears what is chosen there. */
const popoverLists = {
  _getList(this: ViewSettingsPopover, key: PageKey): List {
    // The member name is put together from the key, so "sort" reads _sortList and creates it if it
    // is unset.
    return this[`_${key}List`] ?? this._createList(key);
  },

  _getSortList(this: ViewSettingsPopover): List {
    return this._getList("sort");
  },

  _getGroupList(this: ViewSettingsPopover): List {
    return this._getList("group");
  },

  _getFilterList(this: ViewSettingsPopover): List {
    return this._getList("filter");
  },

  _getFilterDetailList(this: ViewSettingsPopover): List {
    return this._getList("filterDetail");
  },

  _createValues(this: ViewSettingsPopover, list: List): FieldValues {
    return new FieldValues(list, {
      selectAllId: `${this.getId()}-selectall`,
      onlySelected: this._getShowSelectedOnlyButton(),
      createEntry: (value) => choices.createEntry(entryIdOf(value, "filterDetail"), value),
      onChoice: () => this._toggleRemoveFilterItem(),
    });
  },

  _getValues(this: ViewSettingsPopover): FieldValues {
    // Called for its effect: creating this list also sets _oValues, which makes the cast below
    // hold.
    this._getFilterDetailList();
    return this._oValues as FieldValues;
  },

  _createList(this: ViewSettingsPopover, key: PageKey): List {
    // The filter list has no selection of its own, because its entries respond to a press.
    const list = new List(`${this.getId()}-${key}list`, { mode: key === "filter" ? "None" : "SingleSelectMaster" });
    // Stored before the values are made, so that a _getList call in the meantime finds it instead
    // of making a second list with the same id.
    this[`_${key}List`] = list;
    if (key === "filterDetail") this._oValues = this._createValues(list);
    else {
      list.attachSelectionChange((event) => {
        // The entry that removes the grouping has no separator in its id, so no item is found and
        // _choose takes the grouping back.
        this._choose(key, this._findViewSettingsItemFromListItem(event.getParameter("listItem")));
      });
    }
    return list;
  },

  /** Takes effect at once. @param item None takes the choice back. */
  _choose(this: ViewSettingsPopover, kind: Kind, item?: ViewSettingsItem): void {
    // Sorting and grouping allow one choice, so the others of the kind are passed along to be
    // unmarked. For a filter none are passed, as several fields may be chosen together.
    choices.markOnly(item, kind === "filter" ? [] : this._getItemsOf(kind));
    this._report(kind, item ? [item] : []);
  },

  _report(this: ViewSettingsPopover, kind: Kind, items: ViewSettingsItem[]): void {
    this.fireEvent(`${kind}Selected`, { items });
    // A listener may destroy the popover while it handles the event; nothing below may touch it
    // then.
    if (this.bIsDestroyed) return;
    this._getPopover().close();
    this._toggleRemoveGroupingItem();
    this._toggleRemoveFilterItem();
  },

  _getItemsOf(this: ViewSettingsPopover, kind: Kind): ViewSettingsItem[] {
    // An aggregation that was never filled can be null; callers get an empty array.
    return this.getAggregation<ViewSettingsItem[] | null>(`${kind}Items`) ?? [];
  },

  _onItemsChange(this: ViewSettingsPopover, event: ChildEvent): void {
    const { child: item, aggregation, isNew } = childChange<ViewSettingsItem>(event);
    // While the popover is being destroyed its items leave too, and mirroring that would be wasted
    // work on dying lists.
    if (this._bIsBeingDestroyed) return;
    // A new item carries its index, so that its entry lands at the same place in the list.
    const args = isNew ? [aggregation, item, this.indexOfAggregation(aggregation, item)] : [aggregation, item];
    this._handleListItemsAggregation(args, isNew, isNew ? "insertAggregation" : "removeAggregation", item);
    if (isNew) this._attachItemEventListeners(item);
    else this._detachItemEventListeners(item);
    const kind = kindOf(aggregation);
    // The last item of a kind takes the tab with it, and the first one brings it.
    if (this._getItemsOf(kind).length === 0) this._getTab(kind)?.destroy();
    else if (!this._getTab(kind)) this._addTab(kind);
    if (this._currentPageId === "filterDetail" && this._lastViewedFilterParent?.bIsDestroyed) {
      // The delay lets the present change finish first. Whether the filter tab still exists is
      // asked only then: if so, its list is shown, otherwise the content is hidden.
      this.lifetime.start("field", 0, () => (this._getTab("filter") ? this._handleBack() : this._hideContent()));
    }
  },

  /** Does to the list's entries what has been done to the items. */
  _handleListItemsAggregation(
    this: ViewSettingsPopover,
    [aggregation, ...args]: unknown[],
    isNew: boolean,
    operation: "addAggregation" | "insertAggregation" | "removeAggregation" | "destroyAggregation",
    item?: ViewSettingsItem,
  ): unknown {
    const kind = kindOf(aggregation as string);
    // Avoids making a list only to empty it.
    if (operation === "destroyAggregation" && !this[`_${kind}List`]) return undefined;
    const entry = isNew
      ? this._createListItemFromViewSettingsItem(item, kind, item && hasDetails(item))
      : item && this._findListItemFromViewSettingsItem(item);
    const list = this._getList(kind);
    // The item is replaced by its entry and the index stays: inserting a sort item at 2 becomes
    // insertAggregation("items", entry, 2) on the sort list.
    const result = Reflect.apply(list[operation], list, ["items", ...args.map((arg) => (arg === item ? entry : arg))]);
    // Removal only detaches the entry. Left alive, it would keep its id, and adding the same item
    // again would clash with it.
    if (operation === "removeAggregation") entry?.destroy();
    if (kind === "filter") this._toggleRemoveFilterItem();
    return result;
  },

  _createListItemFromViewSettingsItem(
    this: ViewSettingsPopover,
    item: ViewSettingsItem | undefined,
    kind: Kind,
    hasValues?: boolean,
  ): StandardListItem | undefined {
    if (!item) {
      log.error(`Expecting instance of "vek.m.ViewSettingsItem": instead of ${item} given.`);
      return undefined;
    }
    // A field with values gets the type that announces a further page; other entries act directly.
    const entry = choices.createEntry(entryIdOf(item, kind), item).setType(hasValues ? "Navigation" : "Active");
    return kind === "filter" ? entry.attachPress(() => this._openField(entry, false)) : entry;
  },

  /** A field without values is a choice by itself. */
  _openField(this: ViewSettingsPopover, entry: StandardListItem, atOnce: boolean): void {
    const field = this._findViewSettingsItemFromListItem(entry) as ViewSettingsItem;
    // Asked at the time of the press, so values added after the entry was made count.
    if (hasDetails(field)) this._showContentFor("filterDetail", entry, atOnce);
    else this._choose("filter", field);
  },

  _findViewSettingsItemFromListItem(entry: ListItemBase): ViewSettingsItem | undefined {
    // The last separator counts, so an item id may contain it: "a-vsp-b-vsp-sort" leads to
    // "a-vsp-b". An id without one belongs to no item and gives undefined.
    const end = entry.getId().lastIndexOf(SEPARATOR);
    return end < 0 ? undefined : (ElementRegistry.byId(entry.getId().slice(0, end)) as ViewSettingsItem | undefined);
  },

  _findListItemFromViewSettingsItem(item: ViewSettingsItem): StandardListItem | undefined {
    // The item alone does not tell its list, so the possible ids are tried in turn and the first
    // registered entry is taken.
    const keys = ["sort", "group", "filter", "filterDetail"] as const;
    return keys.map((key) => ElementRegistry.byId(entryIdOf(item, key))).find(Boolean) as StandardListItem | undefined;
  },

  _attachItemEventListeners(this: ViewSettingsPopover, item: ViewSettingsItem): void {
    // Detaching first keeps a repeated call from leaving two handlers on one item.
    this._detachItemEventListeners(item);
    item.attachEvent("itemPropertyChanged", this._handleViewSettingsItemPropertyChanged, this);
    item.attachEvent("filterDetailItemsAggregationChange", this._handleFilterDetailItemsAggregationChange, this);
  },

  _detachItemEventListeners(this: ViewSettingsPopover, item: ViewSettingsItem): void {
    // Function and listener must match those given to attachEvent, or the handler stays attached.
    item.detachEvent("itemPropertyChanged", this._handleViewSettingsItemPropertyChanged, this);
    item.detachEvent("filterDetailItemsAggregationChange", this._handleFilterDetailItemsAggregationChange, this);
  },

  _handleViewSettingsItemPropertyChanged(this: ViewSettingsPopover, event: ItemEvent): void {
    const item = event.getParameter("changedItem") as ViewSettingsItem;
    const aggregation = item.sParentAggregationName;
    this._oPreviousSelectedFilters?.choices.note(event);
    const isExclusive = aggregation === "sortItems" || aggregation === "groupItems";
    // Only an item that becomes selected unmarks its rivals. One that is being unmarked stops at
    // this test, so the handler does not go round in circles.
    if (isExclusive && item.getSelected()) choices.markOnly(item, this._getItemsOf(kindOf(aggregation)));
    this._findListItemFromViewSettingsItem(item)?.setTitle(item.getText()).setSelected(item.getSelected());
  },

  _handleFilterDetailItemsAggregationChange(this: ViewSettingsPopover): void {
    const entry = this._lastViewedFilterParent;
    if (this._bIsBeingDestroyed) return;
    // Values are redrawn only while their page is showing; otherwise _goToDetailsPage fills it on
    // the next visit.
    if (entry && this._currentPageId === "filterDetail") this._updateFilterDetailListFor(entry);
    this._toggleRemoveFilterItem();
  },

  _updateFilterListItemsCount(this: ViewSettingsPopover): void {
    for (const field of this.getFilterItems()) {
      const entry = this._findListItemFromViewSettingsItem(field);
      // The type is set again as well, since a field may have gained or lost its values after its
      // entry was made.
      entry?.setCounter(choices.countOf(field)).setType(hasDetails(field) ? "Navigation" : "Active");
    }
  },

  _getRemoveFilterItem(this: ViewSettingsPopover): StandardListItem {
    this._removeFilteringItem ??= new StandardListItem(`${this.getId()}-nofiltering`, {
      title: this._getText("REMOVE_FILTER"),
      type: "Active",
      press: () => {
        // Unmarks the chosen filters before reporting an empty choice; _report then finds none
        // left and destroys this very entry.
        choices.markOnly(undefined, choices.chosenFilters(this.getFilterItems()));
        this._report("filter", []);
      },
    }).addStyleClass("vekMVSPRemoveItem");
    return this._removeFilteringItem;
  },

  _toggleRemoveFilterItem(this: ViewSettingsPopover): void {
    if (choices.chosenFilters(this.getFilterItems()).length === 0) {
      this._removeFilteringItem?.destroy();
      // Cleared so that _getRemoveFilterItem makes a new entry instead of returning the destroyed
      // one.
      this._removeFilteringItem = undefined;
    } else if (!this._getRemoveFilterItem().getParent()) {
      // Reached only while the entry has no parent, so repeated calls do not add it again.
      this._getFilterList().addItem(this._getRemoveFilterItem());
    }
  },

  _getRemoveGroupingItem(this: ViewSettingsPopover): StandardListItem {
    // Needs no press handler: it sits in the group list, whose selection change does the work.
    this._removeGroupingItem ??= new StandardListItem(`${this.getId()}-nogrouping`, {
      title: this._getText("REMOVE_GROUPING"),
      type: "Active",
    }).addStyleClass("vekMVSPRemoveItem");
    return this._removeGroupingItem;
  },

  _toggleRemoveGroupingItem(this: ViewSettingsPopover): void {
    const isGrouped = this.getGroupItems().some((item) => item.getSelected());
    // Choosing this entry leaves it selected, so the mark is taken off when it is shown again. It
    // is kept for reuse, unlike the filter's entry, which is destroyed.
    if (isGrouped) this._getGroupList().addItem(this._getRemoveGroupingItem().setSelected(false));
    else if (this._removeGroupingItem) this._getGroupList().removeItem(this._removeGroupingItem);
  },
};

export default popoverLists;
