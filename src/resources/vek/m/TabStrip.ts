import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import TabStripItem from "./TabStripItem";
import TabStripSelect from "./TabStripSelect";

interface TabStrip extends Declared<typeof TabStrip> {
  /** The tab that takes the place of the one that is being closed. */
  _oHeir?: TabStripItem;
  /** The tab that had the focus when the user closed it, and its place. */
  _oClosed?: { tab: TabStripItem; place: number };
  _oItemNavigation: ItemNavigation;
  _oScroller: ScrollEnablement;
  /** The selected tab of the last drawing. */
  _oShown?: TabStripItem;
}

const ITEM_EVENT = { allowPreventDefault: true, parameters: { item: { type: "vek.m.TabStripItem" } } } as const;

/** A row of tabs that the user can close. On phones its select takes the place of the row. */
const TabStrip = defineClass("vek.m.TabStrip").extends(
  Control,
  {
    library: "vek.m",
    properties: { hasSelect: { type: "boolean", defaultValue: false } },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.m.TabStripItem", singularName: "item" },
      _select: { type: "vek.m.TabStripSelect", multiple: false, visibility: "hidden" },
    },
    associations: { selectedItem: { type: "vek.m.TabStripItem", multiple: false } },
    events: {
      itemSelect: ITEM_EVENT,
      /** Unless it is prevented, the tab is removed; a bound one is the app's to remove from its model. */
      itemClose: ITEM_EVENT,
    },
  },
  {
    /** The tabs stay with their entries, and so does the choice. */
    bUseExtendedChangeDetection: true as boolean,

    init() {
      this._oScroller = new ScrollEnablement(this, `${this.getId()}-tabs`, { horizontal: true });
      this._oItemNavigation = new ItemNavigation().setCycling(false);
      this.addDelegate(this._oItemNavigation);
      this.attachEvent("itemClosePressed", (event: VekEvent) => {
        event.cancelBubble();
        this._close(this._toTab(event.getParameter("item")));
      });
    },

    _getSelectedTab(): TabStripItem | undefined {
      return this.getItems().find((item) => item.getId() === this.getSelectedItem());
    },

    _getSelect(): TabStripSelect | null {
      return this.getAggregation<TabStripSelect | null>("_select");
    },

    /** The select has an entry of its own for each tab, in the same place. */
    _toTab(item: TabStripItem): TabStripItem {
      return this.getItems()[this._getSelect()?.getItems().indexOf(item) ?? -1] ?? item;
    },

    onBeforeRendering() {
      const tabs = this.getItems();
      const heir = tabs.find((tab) => tab === this._oHeir);
      const selected = this._getSelectedTab() ?? heir ?? tabs.find((tab) => tab.getEnabled());
      if (selected) this.setAssociation("selectedItem", selected, true);
      if (!this.getHasSelect() || tabs.length === 0) {
        this.destroyAggregation("_select", true);
        return;
      }
      const select = this._getSelect() ?? this._createSelect();
      const entries = select.getItems() as TabStripItem[];
      for (const surplus of entries.splice(tabs.length)) surplus.destroy();
      tabs.forEach((tab, index) => {
        const entry = entries[index] ?? new TabStripItem();
        entry.setText(tab.getText()).setEnabled(tab.getEnabled()).setModified(tab.getModified());
        entry.setTooltip(tab.getTooltip_AsString());
        if (!entries[index]) select.addItem(entry);
        if (tab === selected) select.setSelectedItem(entry);
      });
    },

    _createSelect(): TabStripSelect {
      const select = new TabStripSelect(`${this.getId()}-select`, {
        type: Device.system.phone ? "Default" : "IconOnly",
        change: (event: VekEvent) =>
          this._choose(this._toTab(event.getParameter("selectedItem"))) || event.preventDefault(),
      });
      if (Device.system.phone) select.addDelegate({ onAfterRendering: () => select.$().attr("tabindex", 0) });
      this.setAggregation("_select", select, true);
      return select;
    },

    onAfterRendering() {
      const tabs = this.getItems();
      const selected = this._getSelectedTab();
      this._oItemNavigation
        .setRootDomRef(this.getDomRef("tabs"))
        .setItemDomRefs(tabs.map((tab) => tab.getDomRef("tab")))
        .setSelectedIndex(tabs.indexOf(selected as TabStripItem));
      this._passFocusOn(tabs);
      if (selected !== this._oShown) this._reveal(selected?.getDomRef());
      this._oShown = selected;
      if (!selected || selected !== this._oHeir) return;
      this._oHeir = undefined;
      this.lifetime.start("heir", 0, () => this.fireItemSelect({ item: selected }));
    },

    /** Once the app has taken out a bound tab. */
    _passFocusOn(tabs: TabStripItem[]): void {
      const { _oClosed: closed } = this;
      if (!closed || tabs.includes(closed.tab)) return;
      this._oClosed = undefined;
      if (document.activeElement === document.body) (tabs[closed.place] ?? tabs.at(-1))?.getDomRef("tab")?.focus();
    },

    _reveal(node?: HTMLElement | null): void {
      const [tab, view] = [node, this._oScroller.getContainerDomRef()].map((one) => one?.getBoundingClientRect());
      // A hidden strip cannot tell whether the tab fits.
      if (tab && view && (!view.width || tab.left < view.left || tab.right > view.right))
        this._oScroller.scrollToElement(node ?? null);
    },

    getFocusDomRef(): HTMLElement | null {
      return this._getSelectedTab()?.getDomRef("tab") ?? this._getSelect()?.getDomRef() ?? null;
    },

    _tabAt({ target }: ControlEvent): TabStripItem | undefined {
      return this.getItems().find((tab) => tab.getDomRef("tab")?.contains(target));
    },

    ontap(event: ControlEvent) {
      const tab = this._tabAt(event);
      if (!tab) return;
      event.setMarked();
      event.preventDefault();
      this._choose(tab);
    },

    onvekselect(event: ControlEvent) {
      this.ontap(event);
    },

    _choose(item: TabStripItem): boolean {
      if (item === this._getSelectedTab()) return true;
      this._oHeir = undefined;
      const isAccepted = item.getEnabled() && this.fireItemSelect({ item });
      if (isAccepted) this.setSelectedItem(item);
      return isAccepted;
    },

    onvekdelete(event: ControlEvent) {
      this._tabAt(event)?._requestClose();
    },

    /** The next tab, or else the one before, takes the place of the selected one. */
    _close(item: TabStripItem): void {
      const tabs = this.getItems();
      const position = tabs.indexOf(item);
      const heir = [...tabs.slice(position + 1), ...tabs.slice(0, position).reverse()].find((tab) => tab.getEnabled());
      const wasSelected = item === this._getSelectedTab();
      // An app that has bound the tabs takes the entry out of its model, be it a little later.
      const isBound = this.isBound("items");
      if (isBound && wasSelected) this._oHeir = heir;
      const hasFocus = Boolean(item.getDomRef()?.contains(document.activeElement));
      this._oClosed = isBound && hasFocus ? { tab: item, place: position } : undefined;
      if (!this.fireItemClose({ item }) || isBound) return;
      if (hasFocus) heir?.getDomRef("tab")?.focus();
      this.removeItem(item);
      if (wasSelected && heir) this.setSelectedItem(heir).fireItemSelect({ item: heir });
    },

    exit() {
      this._oItemNavigation.destroy();
      this._oScroller.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.TabStrip": TabStrip;
  }
}

export default TabStrip;
