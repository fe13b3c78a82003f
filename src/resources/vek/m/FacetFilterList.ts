import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import FilterType from "vek/ui/model/FilterType";
import type ListBinding from "vek/ui/model/ListBinding";
import whenDescribed from "vek/ui/model/odata/whenDescribed";
import type CheckBox from "./CheckBox";
import FacetFilterItem from "./FacetFilterItem";
import childChange, { type ChildEvent } from "./helpers/childChange";
import ShownText from "./helpers/ShownText";
import searchAmong from "./helpers/searchAmong";
import searchPattern from "./helpers/searchPattern";
import List from "./List";
import type ListItemBase from "./ListItemBase";

/** The texts of values by their keys. */
type Keys = Record<string, string>;
type Holder = Control & { _setButtonText?(list: object): void; _onSelectedKeysChange?(list: object): void };

interface FacetFilterList extends Declared<typeof FacetFilterList> {
  /** The selection. The items' ticks follow it. */
  _oSelectedKeys: Keys;
  _searchValue: string | null;
  _allowRemoveSelections: boolean;
  _bOriginalActiveState?: boolean;
  /** While rows come and go with their entries, the keys stay. */
  _filtering?: boolean;
  /** Tells how items show their entries; a search that finds nothing leaves none to ask. */
  _oSample?: ManagedObject;
  _oHiddenBySearch: Set<ListItemBase>;
  _oSelectAll?: CheckBox;
}

const keyOf = (item: FacetFilterItem) => item.getKey() || item.getText();

/** One facet of a facet filter. It keeps its selection by key, through searching, growing and rebinding. */
const FacetFilterList = defineClass("vek.m.FacetFilterList").extends(
  List,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      /** For the app to tell its facets apart. */
      key: { type: "string", group: "Data" },
      multiSelect: { type: "boolean", defaultValue: true },
      /** Where the user may add and remove facets, only active ones have a button. */
      active: { type: "boolean", defaultValue: true },
      showRemoveFacetIcon: { type: "boolean", defaultValue: true },
    },
    events: {
      /** Before the values are shown: the time to load them. */
      listOpen: {},
      listClose: { parameters: { selectedKeys: { type: "object" as Holding<Keys> } } },
    },
  },
  {
    init(): void {
      this._oSelectedKeys = Object.create(null);
      this._oHiddenBySearch = new Set();
      this._searchValue = null;
      this._allowRemoveSelections = true;
      List.prototype.init.call(this);
      this.setMode("MultiSelect").setIncludeItemInSelection(true).setGrowing(true).setRememberSelections(false);
      this.attachEvent("selectionChange", this._updateActiveState, this);
      this.attachEvent("updateFinished", this._selectItemsByKeys, this);
      this._attachModifyAggregation("items", null, this._onItemsChange, this);
    },

    setTitle<This>(this: This, title?: string | null): This {
      const list = (this as FacetFilterList).setProperty("title", title, true);
      (list.getParent() as Holder | null)?._setButtonText?.(list);
      return this;
    },

    setMultiSelect<This>(this: This, multiSelect?: boolean | null): This {
      (this as FacetFilterList).setMode((multiSelect ?? true) ? "MultiSelect" : "SingleSelectMaster");
      return this;
    },

    /** Modes other than MultiSelect and SingleSelectMaster are ignored. */
    setMode<This>(this: This, mode?: VekTypes["vek.m.ListMode"] | null): This {
      if (mode !== "MultiSelect" && mode !== "SingleSelectMaster") return this;
      List.prototype.setMode.call(this, mode);
      (this as FacetFilterList).setProperty("multiSelect", mode === "MultiSelect", true);
      return this;
    },

    // Items

    _getNonGroupItems(): FacetFilterItem[] {
      return this.getItems().filter(
        (item) => item instanceof FacetFilterItem && !item.isGroupHeader(),
      ) as FacetFilterItem[];
    },

    /** Also those that are not loaded yet; not a number while nobody knows how many there are. */
    _countValues(): number {
      const binding = this.getBinding<ListBinding>("items");
      if (!binding) return this._getNonGroupItems().length;
      return binding.isLengthFinal() ? binding.getLength() : Number.NaN;
    },

    _onItemsChange(event: ChildEvent): void {
      const { child: item, isNew } = childChange<ListItemBase>(event);
      if (!isNew || this._filtering || !(item instanceof FacetFilterItem)) return;
      if (item.getSelected()) this.onItemSelectedChange(item, true);
      else if (keyOf(item) in this._oSelectedKeys) item.setSelected(true);
    },

    removeItem(which: ListItemBase | string | number): ListItemBase | null {
      const item = List.prototype.removeItem.call(this, which);
      if (!this._filtering && item instanceof FacetFilterItem && item.getSelected()) {
        this.removeSelectedKey(item.getKey(), item.getText());
      }
      return item;
    },

    updateItems(reason?: string): void {
      const wasFiltering = this._filtering;
      this._filtering = true;
      try {
        List.prototype.updateItems.call(this, reason);
      } finally {
        this._filtering = wasFiltering;
      }
      for (const item of this._getNonGroupItems()) {
        if (item.isBound("selected") && item.getSelected()) this._addSelectedKey(item.getKey(), item.getText());
      }
      this._selectItemsByKeys();
    },

    /** Where each record says by itself what is selected, the former one's keys are not the next one's. */
    _forgetSelection(): void {
      List.prototype._forgetSelection.call(this);
      if (this._getSample()?.isBound("selected")) this._oSelectedKeys = Object.create(null);
    },

    _resetItemsBinding(): void {
      if (!this.isBound("items")) return;
      this._searchValue = null;
      this._oSample = undefined;
      this._allowRemoveSelections = false;
      List.prototype._resetItemsBinding.call(this);
      this._allowRemoveSelections = true;
    },

    // Reading the selection

    getSelectedKeys(): Keys {
      return { ...this._oSelectedKeys };
    },

    /** New items, which the caller owns: one for each selected value, shown or not. */
    getSelectedItems(): FacetFilterItem[] {
      const shown = this._getNonGroupItems().filter((item) => item.getSelected());
      const shownKeys = new Set(shown.map(keyOf));
      const others = Object.entries(this._oSelectedKeys).filter(([key]) => !shownKeys.has(key));
      return [...shown.map((item) => [item.getKey(), item.getText()]), ...others].map(createSelectedItem);
    },

    getSelectedItem(): ListItemBase | null {
      const [first] = Object.entries(this._oSelectedKeys);
      return List.prototype.getSelectedItem.call(this) ?? (first ? createSelectedItem(first) : null);
    },

    // Changing the selection

    setSelectedKeys(keys?: Keys | null): void {
      this._oSelectedKeys = Object.create(null);
      for (const [key, text] of Object.entries(keys ?? {})) this._addSelectedKey(key, text);
      if (Object.keys(this._oSelectedKeys).length > 0) this.setActive(true);
      this._selectItemsByKeys();
    },

    removeSelectedKey(key?: string, text?: string): void {
      if (this._removeSelectedKey(key, text)) this._selectItemsByKeys();
    },

    removeSelectedKeys(): void {
      this.setSelectedKeys();
    },

    /** @param all Also the values that have no item now. */
    removeSelections<This>(this: This, all?: boolean): This {
      const list = this as FacetFilterList;
      if (!list._allowRemoveSelections) return this;
      if (all) list.setSelectedKeys();
      else List.prototype.removeSelections.call(list);
      return this;
    },

    _addSelectedKey(key?: string, text?: string): void {
      const name = key || text;
      if (!name) return;
      if (!this.getMultiSelect()) this._oSelectedKeys = Object.create(null);
      this._oSelectedKeys[name] = text || name;
    },

    _removeSelectedKey(key?: string, text?: string): boolean {
      const name = key || text || "";
      return name in this._oSelectedKeys && delete this._oSelectedKeys[name];
    },

    onItemSelectedChange(item: ListItemBase, selected: boolean): void {
      List.prototype.onItemSelectedChange.call(this, item, selected);
      if (this._filtering || !(item instanceof FacetFilterItem)) return;
      if (selected) this._addSelectedKey(item.getKey(), item.getText());
      else this._removeSelectedKey(item.getKey(), item.getText());
      this._showSelectedKeys();
    },

    _selectItemsByKeys(): void {
      const wasFiltering = this._filtering;
      this._filtering = true;
      for (const item of this._getNonGroupItems()) item.setSelected(keyOf(item) in this._oSelectedKeys);
      this._filtering = wasFiltering;
      this._showSelectedKeys();
    },

    _showSelectedKeys(): void {
      this._updateSelectAllCheckBox();
      (this.getParent() as Holder | null)?._onSelectedKeysChange?.(this);
    },

    _updateSelectAllCheckBox(): void {
      this._oSelectAll?._showShare(this._oSelection.share());
    },

    // While the user is in the list

    _preserveOriginalActiveState(): void {
      this._bOriginalActiveState = this.getActive();
    },

    /** A facet that was not in use is so for as long as a value is chosen. */
    _updateActiveState(): void {
      if (this._bOriginalActiveState !== false) return;
      this.setProperty("active", Object.keys(this._oSelectedKeys).length > 0, true);
    },

    _getSearchValue(): string | null {
      return this._searchValue;
    },

    _setSearchValue(value: string | null): void {
      this._searchValue = value;
    },

    /** @param always Also if the text is the one that was searched last. */
    _search(value: string, always?: boolean): void {
      if (!always && value === (this._getSearchValue() ?? "")) return;
      this._setSearchValue(value);
      const pattern = searchPattern(value);
      const binding = this.getBinding<ListBinding>("items");
      const paths = this._getSample()
        ?.getBindingInfo("text")
        ?.parts?.map(({ path }) => path ?? "");
      if (binding && paths) {
        const { model } = this.getBindingInfo("items") ?? {};
        const shown = new ShownText(this, () => this._getSample(), model, paths[0]);
        const searching = this.lifetime.renew("search");
        searching.own(shown);
        const described = value.trim() && whenDescribed(binding);
        if (described) described.then(() => searching.hasEnded || this._search(value, true));
        else binding.filter(value.trim() ? [searchAmong(binding, paths, value, shown)] : [], FilterType.Control);
        return;
      }
      for (const item of this._oHiddenBySearch) item.setVisible(true);
      const misses = this._getNonGroupItems().filter((item) => item.getVisible() && !pattern.test(item.getText()));
      this._oHiddenBySearch = new Set(misses.map((item) => item.setVisible(false)));
      this._updateSelectAllCheckBox();
    },

    _getSample(): ManagedObject | undefined {
      const [item] = this._getNonGroupItems();
      this._oSample ??= this.getBindingInfo("items")?.template;
      this._oSample ??= item && this.lifetime.renew("sample").own(item.clone());
      return this._oSample;
    },

    _fireListCloseEvent(): void {
      this.fireListClose({ selectedKeys: this.getSelectedKeys() });
    },
  },
);

function createSelectedItem([key, text]: string[]): FacetFilterItem {
  return new FacetFilterItem({ selected: true }).setKey(key).setText(text);
}

declare global {
  interface VekTypes {
    "vek.m.FacetFilterList": FacetFilterList;
  }
}

export default FacetFilterList;
