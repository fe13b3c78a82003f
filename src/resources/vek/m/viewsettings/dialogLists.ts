/*
 * Builds the sort, group and filter lists of the dialog and fills them with entries made from its
 * items. The lists are made once and kept, while filling destroys the old entries and makes new
 * ones, so it can be repeated. An entry's id derives from its item's id, which leads from item to
 * entry, and choices.itemOf leads back. A choice travels from a list's selection event to the
 * dialog's setters. Pressing a filter field opens the second page, where a FieldValues object
 * shows the values until the next field replaces it.
 */
import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import InvisibleText from "vek/ui/core/InvisibleText";
import Device from "vek/ui/Device";
import getText from "../helpers/getText";
import lendContent from "../helpers/lendContent";
import List from "../List";
import type ListItemBase from "../ListItemBase";
import StandardListItem from "../StandardListItem";
import ViewSettingsCustomItem from "../ViewSettingsCustomItem";
import type ViewSettingsDialog from "../ViewSettingsDialog";
import ViewSettingsItem from "../ViewSettingsItem";
import choices from "./choices";
import FieldValues from "./FieldValues";

/**
 * The fixed suffix makes an entry findable without a map: item "f1" has the entry "f1-list-item".
 * Two living entries for one item would share an id.
 */
const entryIdOf = (item: ViewSettingsItem): string => `${item.getId()}-list-item`;

const createEntry = (item: ViewSettingsItem) => choices.createEntry(entryIdOf(item), item);
const SINGLE = { mode: "SingleSelectLeft", includeItemInSelection: true } as const;

/** The members that make and fill the lists of the view settings dialog. The lists only mirror the items. */
const dialogLists = {
  _findEntry: (item: ViewSettingsItem) => ElementRegistry.byId(entryIdOf(item)) as StandardListItem | undefined,

  _initSortContent(this: ViewSettingsDialog): void {
    // Made on the first call only, so that later calls neither repeat the controls nor attach the
    // handlers twice.
    this._sortContent ??= createOrderContent(this, "sort", (item) => this.setSelectedSortItem(item));
    // Index 3 is the list of fields in the array that createOrderContent returns; the list of
    // directions is at 1.
    this._sortList = this._sortContent[3] as List;
  },

  _initGroupContent(this: ViewSettingsDialog): void {
    this._groupContent ??= createOrderContent(this, "group", (item) => this.setSelectedGroupItem(item));
    this._groupList = this._groupContent[3] as List;
  },

  _initSortItems(this: ViewSettingsDialog): void {
    this._initSortContent();
    fill(this._sortList, this.getSortItems());
  },

  _initGroupItems(this: ViewSettingsDialog): void {
    this._initGroupContent();
    const items = this.getGroupItems();
    // The extra item for "no grouping" exists only beside real group items, and is made anew if
    // the former one was destroyed.
    if (items.length > 0 && (!this._oGroupingNoneItem || this._oGroupingNoneItem.bIsDestroyed)) {
      // A marked group item wins. With A and B both unmarked the extra item starts out selected
      // and becomes the association; with B marked it does neither.
      const isChosen = !items.some((item) => item.getSelected());
      this._oGroupingNoneItem = new ViewSettingsItem({ text: getText("VIEWSETTINGS_NONE_ITEM"), selected: isChosen });
      this._oGroupingNoneItem.attachEvent("itemPropertyChanged", this._onItemPropertyChanged, this);
      if (isChosen) this.setAssociation("selectedGroupItem", this._oGroupingNoneItem, true);
    }
    // The extra item comes last. Without group items the list is emptied, even if the extra item
    // still exists.
    fill(this._groupList, items.length > 0 ? [...items, this._oGroupingNoneItem as ViewSettingsItem] : []);
  },

  _initFilterContent(this: ViewSettingsDialog): void {
    if (this._filterContent) return;
    this._vContentPage = -1;
    this._presetFilterList = this._keep("predefinedfilterlist", (id) => new List(id, SINGLE));
    // A preset and single field values exclude each other: choosing a preset clears the field
    // filters, and the onChoice callback in _initFilterDetailItems clears the preset.
    this._presetFilterList.addStyleClass("vekMVSDUpperList").attachSelectionChange((event) => {
      this.setSelectedPresetFilterItem(choices.itemOf(event.getParameter("listItem")));
      this._clearSelectedFilters();
    });
    this._filterList = this._keep("filterlist", (id) => new List(id));
    this._filterContent = [this._presetFilterList, this._filterList];
  },

  _initFilterItems(this: ViewSettingsDialog): void {
    this._initFilterContent();
    const presets = this.getPresetFilterItems();
    fill(this._presetFilterList, presets);
    if (presets.length > 0) {
      const settings = { title: getText("VIEWSETTINGS_NONE_ITEM"), selected: !this.getSelectedPresetFilterItem() };
      // This id is fixed, so the entry can be made again only because fill has just destroyed the
      // former one.
      this._presetFilterList.addItem(new StandardListItem(`${this.getId()}-none-list-item`, settings));
    }
    // The entries are new after each fill, so the press handler has to be attached again here.
    for (const entry of fill(this._filterList, this.getFilterItems())) entry.attachPress(() => this._openField(entry));
    // An empty list is hidden. The preset list counts its extra entry, but that is added only when
    // there are presets.
    for (const list of [this._presetFilterList, this._filterList]) list.setVisible(list.getItems().length > 0);
    this._updateFilterCounters();
  },

  _updateFilterCounters(this: ViewSettingsDialog): void {
    // Does nothing until _initFilterContent has made the list.
    for (const entry of this._filterList?.getItems() ?? []) entry.setCounter(choices.countOf(choices.itemOf(entry)));
  },

  _openField(this: ViewSettingsDialog, entry: ListItemBase): void {
    const pages = this._getNavContainer();
    // A further press while the values are already showing must not build the page again.
    if (pages.getCurrentPage() === this._getPage2()) return;
    this._switchToPage(3, choices.itemOf(entry));
    this.lifetime.start("navigate", 0, () => pages.to(this._getPage2(), "slide"));
    // Waits for the slide to end before moving the focus. A field with a custom control has no
    // _oValues, and a field may have no values, hence the optional steps.
    if (Device.system.desktop) pages.attachEventOnce("afterNavigate", () => this._oValues?.list.getItems()[0]?.focus());
  },

  _initFilterDetailItems(this: ViewSettingsDialog, field: ViewSettingsItem): void {
    const several = choices.allowsSeveral(field);
    const custom = field instanceof ViewSettingsCustomItem ? field.getCustomControl() : null;
    const page = this._getPage2();
    this._oValues?.destroy();
    // Cleared because a custom control returns early below; _updateSelectAllCheckBoxState would
    // otherwise reach the destroyed object.
    this._oValues = undefined;
    (page.getCustomHeader() as Control).toggleStyleClass("vekMVSDBarWithSearch", several);
    lendContent(page, custom ? [custom] : []);
    if (custom) return;
    const list = new List().addAriaLabelledBy(this._getDetailTitleLabel());
    this._oValues = new FieldValues(list, { createEntry, onChoice: () => this._clearPresetFilter() });
    // Added before the list so that it stands above it, and only where a field allows several
    // values.
    if (several) page.addContent(this._oValues.searchField);
    page.addContent(list);
    this._oValues.show(field);
  },

  _updateSelectAllCheckBoxState(this: ViewSettingsDialog): void {
    this._oValues?.showWhetherAll();
  },

  /** Brings the list of directions in line with its property. */
  _showOrder(this: ViewSettingsDialog, kind: "sort" | "group"): void {
    // The list is missing until the sort or group content has been made; then there is nothing to
    // bring in line.
    const list = this._mParts.get(`${kind}orderlist`) as List | undefined;
    // The boolean serves as an index: false gives 0, ascending, and true gives 1, descending. This
    // relies on the order in which createOrderContent adds the two entries.
    list?.getItems()[Number(this.getProperty(`${kind}Descending`))].setSelected(true);
  },
};

/** The two directions above the fields, each list after its label. */
function createOrderContent(
  dialog: ViewSettingsDialog,
  kind: "sort" | "group",
  choose: (item: ViewSettingsItem) => void,
): Control[] {
  // The label is made first because the list refers to it as its accessible name.
  const createList = (suffix: string, labelSuffix: string, key: string): [Control, List] => {
    const label = dialog._keep(labelSuffix, (id) => new InvisibleText(id).setText(`${getText(key)}:`));
    return [label, dialog._keep(suffix, (id) => new List(id, SINGLE)).addAriaLabelledBy(label)];
  };
  // Text keys use the upper-case kind: "sort" leads to VIEWSETTINGS_SORT_DIRECTION and
  // VIEWSETTINGS_TITLE_SORT.
  const name = kind.toUpperCase();
  const [orderLabel, order] = createList(`${kind}orderlist`, `${kind}OrderLabel`, `VIEWSETTINGS_${name}_DIRECTION`);
  const [fieldsLabel, fields] = createList(`${kind}list`, `${kind}ListLabel`, `VIEWSETTINGS_TITLE_${name}`);
  // Ascending must stay first, since _showOrder picks the entry by position.
  for (const isDescending of [false, true]) {
    const title = getText(`VIEWSETTINGS_${isDescending ? "DESCENDING" : "ASCENDING"}_ITEM`);
    // The entry carries its direction as a boolean, which the selection handler below writes to
    // the property. Ascending is preselected whatever the property says, until _showOrder is
    // called.
    order.addItem(new StandardListItem({ title, selected: !isDescending }).data("item", isDescending));
  }
  order.addStyleClass("vekMVSDUpperList").attachSelectionChange((event) => {
    dialog.setProperty(`${kind}Descending`, event.getParameter("listItem").data("item"), true);
  });
  fields.attachSelectionChange((event) => choose(choices.itemOf(event.getParameter("listItem"))));
  dialog._vContentPage = -1;
  // Callers take the fields list from position 3, so a change of this order must be made there
  // too.
  return [orderLabel, order, fieldsLabel, fields];
}

function fill(list: List, items: ViewSettingsItem[]): StandardListItem[] {
  // The old entries must go first, because new entries for the same items take the same ids.
  list.destroyItems();
  const entries = items.map(createEntry);
  for (const entry of entries) list.addItem(entry);
  return entries;
}

export default dialogLists;
