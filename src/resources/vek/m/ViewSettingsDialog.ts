import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import Device from "vek/ui/Device";
import Button from "./Button";
import Dialog from "./Dialog";
import getText from "./helpers/getText";
import lendContent from "./helpers/lendContent";
import type List from "./List";
import type ViewSettingsCustomTab from "./ViewSettingsCustomTab";
import type ViewSettingsItem from "./ViewSettingsItem";
import dialogChoices from "./viewsettings/dialogChoices";
import dialogFrame from "./viewsettings/dialogFrame";
import dialogLists from "./viewsettings/dialogLists";
import type FieldValues from "./viewsettings/FieldValues";
import type FormerChoices from "./viewsettings/FormerChoices";

import "./ViewSettingsCustomTab";

/** 0 sorts, 1 groups and 2 filters; a custom tab goes by its id. */
type PageKey = number | string;

interface Tab {
  page: PageKey;
  button: Button;
  title: string;
}

interface ViewSettingsDialog extends Declared<typeof ViewSettingsDialog> {
  /** The inner controls that have been needed so far, by name. */
  _mParts: Map<string, Control>;
  /** What the first page shows; -1 while it is to be filled anew. */
  _vContentPage: PageKey;
  _sortContent?: Control[];
  _groupContent?: Control[];
  _filterContent?: Control[];
  _sortList: List;
  _groupList: List;
  _presetFilterList: List;
  _filterList: List;
  _oGroupingNoneItem?: ViewSettingsItem;
  /** The field that the second page shows. */
  _oContentItem?: ViewSettingsItem;
  _oValues?: FieldValues;
  /** There from the opening until the user has answered. */
  _oFormer?: FormerChoices;
  /** Whether sorting and grouping were descending then. */
  _aFormerOrders: [boolean, boolean];
}

const ITEM = { type: "vek.m.ViewSettingsItem" } as const;
const ITEMS = { ...ITEM, bindable: "bindable" } as const;
const PAGES = ["sort", "group", "filter"];
const FILTER_PAGE = 2;
const VALUES_PAGE = 3;

/** A dialog in which the user chooses how a list is sorted, grouped and filtered. Applying that is up to the app. */
const ViewSettingsDialog = defineClass("vek.m.ViewSettingsDialog").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      sortDescending: { type: "boolean", defaultValue: false },
      groupDescending: { type: "boolean", defaultValue: false },
    },
    aggregations: {
      sortItems: { ...ITEMS, singularName: "sortItem" },
      groupItems: { ...ITEMS, singularName: "groupItem" },
      /** Choosing one clears the filter values, and the other way round. */
      presetFilterItems: { ...ITEMS, singularName: "presetFilterItem" },
      filterItems: { ...ITEMS, singularName: "filterItem" },
      customTabs: { type: "vek.m.ViewSettingsCustomTab", singularName: "customTab", bindable: "bindable" },
      _dialog: { type: "vek.m.Dialog", multiple: false, visibility: "hidden" },
    },
    associations: { selectedSortItem: ITEM, selectedGroupItem: ITEM, selectedPresetFilterItem: ITEM },
    events: {
      confirm: {
        parameters: {
          sortItem: ITEM,
          sortDescending: { type: "boolean" },
          groupItem: ITEM,
          groupDescending: { type: "boolean" },
          presetFilterItem: ITEM,
          filterItems: { type: "vek.m.ViewSettingsItem[]" },
        },
      },
      /** The choices are back as they were. The app puts back its custom tabs and fields. */
      cancel: {},
      /** The user has cleared the filters. The app clears its custom fields. */
      resetFilters: {},
    },
  },
  {
    ...dialogFrame,
    ...dialogLists,
    ...dialogChoices,

    init(): void {
      this._mParts = new Map();
      this._vContentPage = -1;
      for (const name of ["sortItems", "groupItems", "presetFilterItems", "filterItems"]) {
        this._attachModifyAggregation(name, null, this._onItemsChange, this);
      }
    },

    /** An inner control that is made on first use, and ends with the dialog. */
    _keep<Part extends Control>(name: string, create: (id: string) => Part): Part {
      if (!this._mParts.has(name)) this._mParts.set(name, create(`${this.getId()}-${name}`));
      return this._mParts.get(name) as Part;
    },

    _getDialog(): Dialog {
      return this._keep("dialog", (id) => {
        const dialog = new Dialog(id, {
          showHeader: false,
          stretch: Device.system.phone,
          contentHeight: "30rem",
          content: [this._getNavContainer()],
          buttons: [
            new Button(`${id}-ok`, { text: getText("MSGBOX_OK"), type: "Emphasized", press: () => this._confirm() }),
            new Button(`${id}-cancel`, { text: getText("MSGBOX_CANCEL"), press: () => this._cancel() }),
          ],
          afterClose: () => this._cancel(),
        });
        this.setAggregation("_dialog", dialog.addAriaLabelledBy(this._getTitleLabel()).addStyleClass("vekMVSD"), true);
        return dialog;
      });
    },

    /** Nothing is drawn here: what the app changes while the dialog is open goes to its pages. */
    invalidate(origin?: ManagedObject): void {
      if (!this._oFormer || ["_dialog", "dependents"].includes(origin?.sParentAggregationName ?? "")) return;
      this.lifetime.start("refresh", 0, () => this._fillPages(this._vContentPage));
    },

    /** @param page "sort", "group", "filter" or the id of a custom tab; without it, the one that was seen last. */
    open<This>(this: This, page?: string): This {
      const owner = this as ViewSettingsDialog;
      const dialog = owner._getDialog();
      dialog.oPopup._finishClosing();
      if (dialog.isOpen()) return this;
      Popup.adopt(owner);
      owner._getNavContainer().backToTop();
      owner._oContentItem = undefined;
      owner._fillPages(page && PAGES.includes(page) ? PAGES.indexOf(page) : (page ?? owner._vContentPage));
      owner._rememberChoices();
      dialog.addStyleClass(owner.aCustomStyleClasses.join(" ")).open();
      return this;
    },

    _isEmptyTab(tab: ViewSettingsCustomTab): boolean {
      return tab.getContent().length === 0;
    },

    /** Those that have something to show. */
    _getTabs(): Tab[] {
      const filters = [...this.getPresetFilterItems(), ...this.getFilterItems()];
      const buttons = [this._getSortButton(), this._getGroupButton(), this._getFilterButton()];
      const own = [this.getSortItems(), this.getGroupItems(), filters].flatMap((items, page) =>
        items.length > 0 ? { page, button: buttons[page], title: buttons[page].getTooltip_AsString() ?? "" } : [],
      );
      const custom = this.getCustomTabs().filter((tab) => !this._isEmptyTab(tab));
      return [
        ...own,
        ...custom.map((tab) => ({ page: tab.getId(), button: tab.getTabButton(), title: tab.getTitle() })),
      ];
    },

    _fillPages(wanted: PageKey): void {
      const tabs = this._getTabs();
      const segments = this._getSegmentedButton();
      this._initSortItems();
      this._initGroupItems();
      this._initFilterItems();
      this._showOrder("sort");
      this._showOrder("group");
      segments.removeAllButtons();
      for (const { button } of tabs) segments.addButton(button);
      this._getPage1().setSubHeader(tabs.length > 1 ? this._getSubHeader() : null);
      this._vContentPage = -1;
      this._switchToPage((tabs.find(({ page }) => page === wanted) ?? tabs[0])?.page ?? 0);
      if (this._oContentItem?.getParent() === this) this._switchToPage(VALUES_PAGE, this._oContentItem);
      else if (this._oContentItem) this._pressBackButton();
    },

    /** @param field For the page of values. */
    _switchToPage(key: PageKey, field?: ViewSettingsItem): void {
      if (key === VALUES_PAGE && field) {
        this._oContentItem = field;
        this._getDetailTitleLabel().setText(getText("VIEWSETTINGS_TITLE_FILTERBY") + field.getText());
        this._initFilterDetailItems(field);
        return;
      }
      if (key === this._vContentPage) return;
      this._vContentPage = key;
      const page = this._getPage1();
      const tab = this._getTabs().find((one) => one.page === key);
      const contents = [this._sortContent, this._groupContent, this._filterContent];
      page.removeAllContent();
      for (const control of contents[key as number] ?? []) page.addContent(control);
      lendContent(
        page,
        this.getCustomTabs()
          .find((custom) => custom.getId() === key)
          ?.getContent() ?? [],
      );
      this._getSegmentedButton().setSelectedButton(tab?.button);
      this._getTitleLabel().setText(this.getTitle() || tab?.title || getText("VIEWSETTINGS_TITLE"));
      if (key === FILTER_PAGE) this._getHeader().addContentRight(this._getResetButton());
      else this._getHeader().removeAllContentRight();
    },

    _pressBackButton(): void {
      this._oContentItem = undefined;
      this._updateFilterCounters();
      this._getNavContainer().back();
    },

    _confirm(): void {
      if (!this._close()) return;
      const isSelected = (item: ViewSettingsItem) => item.getSelected();
      this.fireConfirm({
        sortItem: this.getSortItems().find(isSelected),
        sortDescending: this.getSortDescending(),
        groupItem: this.getGroupItems().find(isSelected),
        groupDescending: this.getGroupDescending(),
        presetFilterItem: this.getPresetFilterItems().find(isSelected),
        filterItems: this.getSelectedFilterItems(),
      });
    },

    _cancel(): void {
      const former = this._oFormer;
      if (!this._close() || !former) return;
      this._restoreChoices(former);
      this.fireCancel();
    },

    /** @returns False if the user has answered already. */
    _close(): boolean {
      if (!this._oFormer) return false;
      this._oFormer = undefined;
      this.lifetime.cancelAll();
      this._getDialog().close();
      return true;
    },

    exit(): void {
      this._oFormer = undefined;
      this._oGroupingNoneItem?.destroy();
      this._oValues?.destroy();
      for (const part of [...this._mParts.values()].reverse()) part.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ViewSettingsDialog": ViewSettingsDialog;
  }
}

export default ViewSettingsDialog;
