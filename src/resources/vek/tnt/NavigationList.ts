import "./library";
import Popover from "vek/m/Popover";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import NavigationListItem from "./NavigationListItem";
import type SideNavigation from "./SideNavigation";

interface NavigationList extends Declared<typeof NavigationList> {
  _oItemNavigation: ItemNavigation;
  /** The entry that carries the mark: the selected one, or its first-level entry in a collapsed list. */
  _oMarked?: NavigationListItem;
}

/** Entries of two levels, of which the user selects one. */
const NavigationList = defineClass("vek.tnt.NavigationList").extends(
  Control,
  {
    library: "vek.tnt",
    properties: {
      /** Otherwise it shows icons alone, each of which opens its entries in a popover. */
      expanded: { type: "boolean", defaultValue: true },
      hasListBoxRole: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.tnt.NavigationListItem", singularName: "item" },
      _popover: { type: "vek.m.Popover", multiple: false, visibility: "hidden" },
    },
    associations: {
      selectedItem: { type: "vek.tnt.NavigationListItem", multiple: false },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { itemSelect: { parameters: { item: { type: "vek.tnt.NavigationListItem" } } } },
  },
  {
    init() {
      // The arrow keys stop at the first and last row, and the page keys go 10 rows.
      this._oItemNavigation = new ItemNavigation().setCycling(false).setPageSize(10);
      this.addDelegate(this._oItemNavigation);
    },

    setSelectedItem<This>(this: This, item?: NavigationListItem | string | null): This {
      const list = this as NavigationList;
      // `true` suppresses a new rendering, so `_markSelection` has to show the change.
      list.setAssociation("selectedItem", item, true);
      list._markSelection();
      // Only a parent that offers this method is told, and not when the selection is cleared.
      if (item) (list.getParent() as Partial<SideNavigation> | null)?._onListSelection?.(list);
      return this;
    },

    _findSelected(): NavigationListItem | undefined {
      const entries = this.getItems().flatMap((item) => [item, ...item.getItems()]);
      // Undefined if the selected id belongs to no entry of this list, for instance before the
      // entry has been added.
      return entries.find((item) => item.getId() === this.getSelectedItem());
    },

    onBeforeRendering() {
      this._closePopover();
      for (const item of this.getItems()) item._updateExpandIcon();
    },

    onAfterRendering() {
      const rows = this.getItems().flatMap((item) => item._getDomRefs());
      this._oItemNavigation.setRootDomRef(this.getDomRef());
      // Disabled rows are left out, so the keyboard skips them. This must precede
      // `_markSelection`, which looks for the marked row among these.
      this._oItemNavigation.setItemDomRefs(rows.filter((row) => !row.matches(".vekTntNavLIItemDisabled")));
      this._markSelection();
    },

    _markSelection(): void {
      const selected = this._findSelected();
      // The old mark goes first: it may be on the same entry that gets the new one.
      this._oMarked?._unselect();
      this._oMarked = this.getExpanded() ? selected : (selected?._getGroup() ?? selected);
      this._oMarked?._select();
      const rows = this._oItemNavigation.getItemDomRefs();
      // The index is -1 if nothing is marked or the marked row is disabled.
      this._oItemNavigation.setSelectedIndex(rows.indexOf(this._oMarked?.getFocusDomRef() as HTMLElement));
    },

    /** The user has chosen the entry. */
    _selectItem(item: NavigationListItem): void {
      // Set before the event, so that its handlers already read the new selection.
      this.setSelectedItem(item);
      this.fireItemSelect({ item });
    },

    _togglePopover(item: NavigationListItem): void {
      const popover = this._getPopover();
      // A second press on the same entry closes the popover; a press on another one fills it anew.
      if (popover.oPopup._isShown() && popover._oOpenBy === item) {
        popover.close();
        return;
      }
      const list = this._createPopoverList(item);
      popover.destroyContent().addContent(list).setTitle(item.getText());
      popover.setInitialFocus(list.getSelectedItem() ?? list.getItems()[0].getId()).openBy(item);
    },

    /** Stand-ins for the entry and its children; the app hears of the originals only. */
    _createPopoverList(group: NavigationListItem): NavigationList {
      const list: NavigationList = new NavigationList({ hasListBoxRole: true });
      const originals = new Map<unknown, NavigationListItem>();
      const standInFor = (item: NavigationListItem) => {
        const standIn = new NavigationListItem({ hasExpander: false, enabled: item.getEnabled() });
        standIn.setText(item.getText()).setIcon(item.getIcon()).setTextDirection(item.getTextDirection());
        if (item.getId() === this.getSelectedItem()) list.setSelectedItem(standIn);
        originals.set(standIn, item);
        return standIn.setTooltip(item.getTooltip_AsString());
      };
      const head = standInFor(group);
      for (const child of group.getItems()) head.addItem(standInFor(child));
      return list.addItem(head).attachItemSelect((event) => {
        const item = originals.get(event.getParameter("item"));
        // The app may have destroyed the original while the popover was open.
        if (item && !item.bIsDestroyed) this._selectItem(item);
      });
    },

    _getPopover(): Popover {
      // Created on first use and then kept. As an aggregation it is destroyed together with the
      // list.
      if (!this.getAggregation("_popover")) {
        const popover = new Popover(`${this.getId()}-popover`, {
          showHeader: false,
          horizontalScrolling: false,
          placement: "Horizontal",
        });
        this.setAggregation("_popover", popover.addStyleClass("vekTntNavLIPopover vekContrast vekContrastPlus"), true);
      }
      return this.getAggregation<Popover>("_popover");
    },

    _closePopover(): void {
      // Reads the aggregation directly, since `_getPopover` would create a popover just to close
      // it.
      this.getAggregation<Popover | null>("_popover")?.close();
    },

    exit() {
      this.removeDelegate(this._oItemNavigation);
      // The delegate is no aggregation, so the list has to destroy it itself.
      this._oItemNavigation.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.tnt.NavigationList": NavigationList;
  }
}

export default NavigationList;
