/*
 * Keeps three things in step for the view settings dialog: which items are selected, the
 * associations that name the chosen sort, group and preset filter item, and the rows that show
 * them. Setters, arriving or leaving items and changed items lead to _choose, which sets the
 * association and then marks the items. The marking is heard by the listener here again, which
 * stops once item and association agree. Before the user begins, the choices can be remembered, so
 * that they can be restored later.
 */
import childChange, { type ChildEvent } from "../helpers/childChange";
import type ViewSettingsDialog from "../ViewSettingsDialog";
import type ViewSettingsItem from "../ViewSettingsItem";
import choices, { type ItemEvent } from "./choices";
import FormerChoices from "./FormerChoices";

type Chosen = ViewSettingsItem | string | null;

/** The aggregations of which one item at most is chosen, and the association that tells which. */
const ASSOCIATIONS: Record<string, string | undefined> = {
  sortItems: "selectedSortItem",
  groupItems: "selectedGroupItem",
  presetFilterItems: "selectedPresetFilterItem",
};

/** The members with which the view settings dialog keeps its items, associations and rows in step. */
const dialogChoices = {
  setSelectedSortItem<This>(this: This, item?: Chosen): This {
    (this as ViewSettingsDialog)._choose("sortItems", item);
    return this;
  },

  setSelectedGroupItem<This>(this: This, item?: Chosen): This {
    (this as ViewSettingsDialog)._choose("groupItems", item);
    return this;
  },

  setSelectedPresetFilterItem<This>(this: This, item?: Chosen): This {
    (this as ViewSettingsDialog)._choose("presetFilterItems", item);
    return this;
  },

  /** @param chosen An item or its id. The item may come later. */
  _choose(this: ViewSettingsDialog, aggregation: string, chosen?: Chosen): void {
    const none = aggregation === "groupItems" ? this._oGroupingNoneItem : undefined;
    const items = [...(this.getAggregation<ViewSettingsItem[] | null>(aggregation) ?? []), ...(none ? [none] : [])];
    // Grouping falls back to its "none" item where there is one, so choosing nothing selects that
    // instead.
    const id = (typeof chosen === "string" ? chosen : chosen?.getId()) || none?.getId();
    // Must come before the marking: each mark fires a change, and _onItemPropertyChanged calls
    // _choose again if the association does not match yet. An id without an item stays here until
    // the item arrives.
    this.setAssociation(ASSOCIATIONS[aggregation] as string, id ?? null, true);
    choices.markOnly(
      items.find((item) => item.getId() === id),
      items,
    );
    // With no preset filter chosen, the last row of the list takes the selection.
    if (aggregation === "presetFilterItems" && !id) this._presetFilterList?.getItems().at(-1)?.setSelected(true);
  },

  _onItemsChange(this: ViewSettingsDialog, event: ChildEvent): void {
    const { child: item, aggregation, isNew } = childChange<ViewSettingsItem>(event);
    if (this._bIsBeingDestroyed) return;
    // Detached first in either case, so that an item reported twice as new is still heard only
    // once.
    item.detachEvent("itemPropertyChanged", this._onItemPropertyChanged, this);
    if (isNew) item.attachEvent("itemPropertyChanged", this._onItemPropertyChanged, this);
    else this._findEntry(item)?.destroy();
    const association = ASSOCIATIONS[aggregation];
    if (!association) return;
    const isChosen = this.getAssociation(association) === item.getId();
    // Three cases count: the item was named before it came, it comes already selected, or the
    // chosen one leaves, which clears the choice.
    if (isChosen || (isNew && item.getSelected())) this._choose(aggregation, isNew ? item : null);
  },

  _onItemPropertyChanged(this: ViewSettingsDialog, event: ItemEvent): void {
    const item = event.getParameter("changedItem") as ViewSettingsItem;
    this._oFormer?.note(event);
    this._findEntry(item)?.setTitle(item.getText()).setSelected(item.getSelected());
    const aggregation = item === this._oGroupingNoneItem ? "groupItems" : (item.sParentAggregationName ?? "");
    const association = ASSOCIATIONS[aggregation];
    // If A is named and B becomes selected, they disagree, so B is chosen and A taken back. The
    // changes this causes agree already and end here.
    if (!association || item.getSelected() === (this.getAssociation(association) === item.getId())) return;
    if (event.getParameter("propertyKey") === "selected") this._choose(aggregation, item.getSelected() ? item : null);
  },

  /** The chosen values of all fields, and the custom fields that are selected. */
  getSelectedFilterItems(this: ViewSettingsDialog): ViewSettingsItem[] {
    return choices.chosenFilters(this.getFilterItems());
  },

  _clearPresetFilter(this: ViewSettingsDialog): void {
    this.setSelectedPresetFilterItem(null);
  },

  _clearSelectedFilters(this: ViewSettingsDialog): void {
    // Works on a new array, so taking values back does not shorten the list being walked. Marking
    // asks for no drawing, hence the two updates after it.
    choices.markOnly(undefined, this.getSelectedFilterItems());
    this._updateFilterCounters();
    this._updateSelectAllCheckBoxState();
  },

  _onClearFilters(this: ViewSettingsDialog): void {
    this._clearPresetFilter();
    this._clearSelectedFilters();
    this.fireResetFilters();
  },

  _rememberChoices(this: ViewSettingsDialog): void {
    const fields = this.getFilterItems();
    const none = this._oGroupingNoneItem ? [this._oGroupingNoneItem] : [];
    const others = [...this.getSortItems(), ...this.getGroupItems(), ...none, ...this.getPresetFilterItems()];
    // The values are listed besides their fields, because each has a selection of its own.
    this._oFormer = new FormerChoices([...others, ...fields, ...fields.flatMap(choices.valuesOf)]);
    // The orders belong to the dialog and not to an item, so they are kept apart: sort first, then
    // group, as _restoreChoices reads them.
    this._aFormerOrders = [this.getSortDescending(), this.getGroupDescending()];
  },

  _restoreChoices(this: ViewSettingsDialog, former: FormerChoices): void {
    const [sortDescending, groupDescending] = this._aFormerOrders;
    former.restore();
    this.setProperty("sortDescending", sortDescending, true).setProperty("groupDescending", groupDescending, true);
  },
};

export default dialogChoices;
