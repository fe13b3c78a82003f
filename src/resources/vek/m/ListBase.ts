import "./library";
import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import updateRows from "vek/ui/base/managed/updateRows";
import type { AggregationInfo } from "vek/ui/base/settingInfo";
import Control from "vek/ui/core/Control";
import type ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import type Context from "vek/ui/model/Context";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import type ListItemBase from "./ListItemBase";
import ListGrowing from "./list/ListGrowing";
import ListKeyboard from "./list/ListKeyboard";
import ListSelection from "./list/ListSelection";
import ListSwipe from "./list/ListSwipe";
import ListUpdates from "./list/ListUpdates";
import listRoles from "./list/listRoles";
import nameByTitle from "./list/nameByTitle";

type Mode = VekTypes["vek.m.ListMode"];

interface ListBase extends Declared<typeof ListBase> {
  _oSelection: ListSelection;
  _oKeyboard: ListKeyboard;
  _oUpdates: ListUpdates;
  _oSwipe: ListSwipe;
  _oGrowingDelegate?: ListGrowing;
  _oActiveItem?: ListItemBase;
  /** The mode that is still to be seen, until the new one has been drawn. */
  _sLastMode?: Mode;
  /** Which of a row's controls had the focus before it went to the row. */
  _iLastFocusPosOfItem?: number;
  /** The rows of a form hold fields, and Tab leads from one to the next. */
  _bIsForm?: boolean;
  /** Whether something inside the rows can take the focus. */
  _bHoldsControls?: boolean;
}

const SELECTION = {
  listItem: { type: "vek.m.ListItemBase" },
  listItems: { type: "vek.m.ListItemBase[]" },
  selected: { type: "boolean" },
} as const;
const UPDATE = { reason: { type: "string" }, actual: { type: "int" }, total: { type: "int" } } as const;

/** Base class of lists, tables and trees. */
const ListBase = defineClass("vek.m.ListBase").extends(
  Control,
  {
    library: "vek.m",
    abstract: true,
    properties: {
      inset: { type: "boolean", defaultValue: false },
      width: { type: "vek.ui.core.CSSSize" },
      headerText: { type: "string" },
      footerText: { type: "string" },
      mode: { type: "vek.m.ListMode", defaultValue: "None" },
      modeAnimationOn: { type: "boolean", defaultValue: true },
      /** A tap anywhere on a row selects it. */
      includeItemInSelection: { type: "boolean", defaultValue: false },
      /** Entries that a filter takes away are still selected when they come back. */
      rememberSelections: { type: "boolean", defaultValue: true },
      showSeparators: { type: "vek.m.ListSeparators", defaultValue: "All" },
      showUnread: { type: "boolean", defaultValue: false },
      showNoData: { type: "boolean", defaultValue: true },
      noDataText: { type: "string" },
      enableBusyIndicator: { type: "boolean", defaultValue: true },
      keyboardMode: { type: "vek.m.ListKeyboardMode", defaultValue: "Navigation" },
      swipeDirection: { type: "vek.m.SwipeDirection", defaultValue: "Both" },
      /** Bound rows come page by page, `growingThreshold` at a time. */
      growing: { type: "boolean", defaultValue: false },
      growingThreshold: { type: "int", defaultValue: 20 },
      growingTriggerText: { type: "string" },
      growingScrollToLoad: { type: "boolean", defaultValue: false },
      growingDirection: { type: "vek.m.ListGrowingDirection", defaultValue: "Downwards" },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.m.ListItemBase", singularName: "item", bindable: "bindable" },
      headerToolbar: { type: "vek.m.Toolbar", multiple: false },
      infoToolbar: { type: "vek.m.Toolbar", multiple: false },
      /** Shown over a row that the user has swiped. */
      swipeContent: { type: "vek.ui.core.Control", multiple: false },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: {
      selectionChange: { parameters: SELECTION },
      /** The older name of `selectionChange`. */
      select: { parameters: SELECTION },
      itemPress: {
        parameters: { listItem: { type: "vek.m.ListItemBase" }, srcControl: { type: "vek.ui.core.Control" } },
      },
      /** The user wants the row gone; removing it is up to the listener. */
      delete: { parameters: { listItem: { type: "vek.m.ListItemBase" } } },
      swipe: {
        allowPreventDefault: true,
        parameters: {
          listItem: { type: "vek.m.ListItemBase" },
          swipeContent: { type: "vek.ui.core.Control" },
          srcControl: { type: "vek.ui.core.Control" },
        },
      },
      updateStarted: { parameters: UPDATE },
      updateFinished: { parameters: UPDATE },
    },
  },
  {
    bUseExtendedChangeDetection: true as boolean,

    init(): void {
      this._oSelection = new ListSelection(this);
      this._oKeyboard = new ListKeyboard(this);
      this._oUpdates = new ListUpdates(this);
      this._oSwipe = new ListSwipe(this);
      this.addDelegate(this._oKeyboard.handlers).addDelegate(this._oSwipe);
      this.data("vek-ui-fastnavgroup", "true", true);
    },

    getId(suffix?: string): string {
      return suffix ? `${this.sId}-${suffix}` : this.sId;
    },

    onBeforeRendering(_event?: ControlEvent): void {
      this._oUpdates.awaitService();
      const isForm = this.getItems().some((item) => item._bFormRow);
      if (isForm !== Boolean(this._bIsForm)) this.invalidate();
      this._bIsForm = isForm;
    },

    onAfterRendering(_event?: ControlEvent): void {
      this._sLastMode = undefined;
      if (this._oUpdates.hasFailed) this._oUpdates.showState();
      listRoles.update(this);
      const rows = this.getDomRef("listUl");
      if (!this.getTooltip() && !rows?.hasAttribute("aria-labelledby")) nameByTitle(rows);
    },

    shouldRenderItems(): boolean {
      return true;
    },

    /** @param asShown Gives the usual text where none is set, none while entries are on their way, or that they failed to come. */
    getNoDataText(asShown?: boolean): string {
      if (!asShown) return this.getProperty("noDataText");
      if (this._oUpdates.isWaiting) return "";
      return this._oUpdates.hasFailed
        ? getText("LIST_READ_FAILED")
        : this.getProperty("noDataText") || getText("LIST_NO_DATA");
    },

    getVisibleItems(): ListItemBase[] {
      return this.getItems().filter((item) => item.getVisible());
    },

    setMode<This>(this: This, mode?: Mode | null): This {
      const list = this as ListBase;
      const before = list.getMode();
      if (list.setProperty("mode", mode).getMode() === before) return this;
      if (list.bOutput) list._sLastMode = before;
      list._oSelection.fitMode();
      return this;
    },

    getLastMode(): Mode | undefined {
      return this._sLastMode;
    },

    // Bound rows

    addAggregation<This extends ManagedObject>(this: This, ...args: Parameters<ManagedObject["addAggregation"]>): This {
      Control.prototype.addAggregation.apply(this, args);
      if (args[0] === "items") (this as unknown as ListBase)._oSelection.adopt(args[1] as ListItemBase);
      return this;
    },

    insertAggregation<This extends ManagedObject>(
      this: This,
      ...args: Parameters<ManagedObject["insertAggregation"]>
    ): This {
      Control.prototype.insertAggregation.apply(this, args);
      if (args[0] === "items") (this as unknown as ListBase)._oSelection.adopt(args[1] as ListItemBase);
      return this;
    },

    _bindAggregation(name: string, info: StoredBindingInfo): void {
      if (name === "items") this._resetItemsBinding();
      Control.prototype._bindAggregation.call(this, name, info);
    },

    unbindAggregation<This extends ManagedObject>(this: This, name: string, keepChildren?: boolean): This {
      if (name === "items" && !this._bIsBeingDestroyed) (this as unknown as ListBase)._resetItemsBinding();
      return Control.prototype.unbindAggregation.call(this, name, keepChildren) as This;
    },

    /** Forgets what belonged to the former binding. */
    _resetItemsBinding(): void {
      this._oSelection.forget();
      this._oUpdates.reset();
      this._oGrowingDelegate?.reset();
    },

    updateItems(reason?: string): void {
      this._oUpdates.run(reason);
    },

    refreshItems(reason?: string): void {
      this.updateItems(reason);
    },

    /** Another record's rows come. */
    _forgetSelection(): void {
      this._oSelection.forget();
    },

    _showEntries(info: StoredBindingInfo, contexts: Context[]): void {
      updateRows(this, this.getMetadata().getAggregation("items") as AggregationInfo, info, contexts);
    },

    setGrowing<This>(this: This, growing?: boolean | null): This {
      const list = this as ListBase;
      if (list.setProperty("growing", growing).getGrowing() === Boolean(list._oGrowingDelegate)) return this;
      list._oGrowingDelegate?.destroy();
      list._oGrowingDelegate = list.getGrowing() ? new ListGrowing(list) : undefined;
      if (list.getBinding("items")) list.updateItems();
      return this;
    },

    /** The rows that are there, and the entries in all; null unless the list grows. */
    getGrowingInfo(): { actual: number; total: number } | null {
      return this._oGrowingDelegate ? this._oUpdates.count() : null;
    },

    // Selection

    getSelectedItem(): ListItemBase | null {
      return this._oSelection.items()[0] ?? null;
    },

    getSelectedItems(): ListItemBase[] {
      return this._oSelection.items();
    },

    /** @param all Also those of remembered entries that have no row now. */
    getSelectedContexts(all?: boolean): Context[] {
      return this._oSelection.contexts(all);
    },

    setSelectedItem<This>(this: This, item?: ListItemBase | null, selected = true): This {
      if (item?.getList() === this && item?.isSelectable()) item.setSelected(selected);
      return this;
    },

    /** @param all Also those of remembered entries that have no row now. */
    removeSelections<This>(this: This, all?: boolean): This {
      (this as ListBase)._oSelection.setAll(false);
      if (all) (this as ListBase)._oSelection.forget();
      return this;
    },

    /** Selects the rows that are shown, in the mode MultiSelect. */
    selectAll<This>(this: This): This {
      if ((this as ListBase).getMode() === "MultiSelect") (this as ListBase)._oSelection.setAll(true);
      return this;
    },

    isAllSelectableSelected(): boolean {
      return this._oSelection.isComplete();
    },

    // Notices from the rows

    /** Whoever has changed it. */
    onItemSelectedChange(item: ListItemBase, selected: boolean): void {
      this._oSelection.note(item, selected);
    },

    /** The user has changed it. */
    onItemSelect(item: ListItemBase, selected: boolean): void {
      this._oSelection.report([item], selected);
    },

    onItemActiveChange(item: ListItemBase, active: boolean): void {
      if (active) this._oActiveItem = item;
      else if (this._oActiveItem === item) this._oActiveItem = undefined;
    },

    getActiveItem(): ListItemBase | undefined {
      return this._oActiveItem?.getList() === this ? this._oActiveItem : undefined;
    },

    onItemPress(listItem: ListItemBase, srcControl: Control): void {
      this.fireItemPress({ listItem, srcControl });
    },

    onItemDelete(listItem: ListItemBase): void {
      this._oKeyboard.keepFocusNear(listItem);
      this.fireDelete({ listItem });
    },

    onItemArrowUpDown(item: ListItemBase, event: ControlEvent): void {
      this._oKeyboard.moveToNeighbourField(item, event);
    },

    // Keyboard

    setKeyboardMode<This>(this: This, mode?: VekTypes["vek.m.ListKeyboardMode"] | null): This {
      (this as ListBase).setProperty("keyboardMode", mode, true)._oKeyboard.updateTabStops();
      return this;
    },

    /** Whether Tab visits the controls inside the rows, instead of passing the list as one stop. */
    _tabsThroughRows(): boolean {
      return Boolean(this._bIsForm) || this.getKeyboardMode() === "Edit";
    },

    /** Focused, it passes the focus on to the row that Tab enters at. */
    getFocusDomRef(): HTMLElement | null {
      const rows = this.getDomRef("listUl");
      return rows?.tabIndex === 0 ? rows : this.getDomRef();
    },

    getItemNavigation(): ItemNavigation | undefined {
      return this.getDomRef() ? this._oKeyboard.getNavigation() : undefined;
    },

    /** Alt with Up or Down leads from one section to the next. */
    addNavSection(id: string): string {
      this._oKeyboard.sections.add(id);
      return id;
    },

    /** For a Tab that is being handled: the browser goes on from the list's very end or start. */
    forwardTab(forwards: boolean): void {
      this._oKeyboard.leave(forwards);
    },

    setItemFocusable(item: ListItemBase): void {
      const navigation = this.getItemNavigation();
      navigation?.setFocusedIndex(navigation.getItemDomRefs().indexOf(item.getDomRef() as HTMLElement));
    },

    /** For subclasses: rows may go, and with them the field that has the focus. */
    _noticeField(): void {},

    /** The row with the focus has gone, and its neighbour has it now. */
    _onRowLost(neighbour: HTMLElement, wasInField: boolean): void {
      if (wasInField) this._oKeyboard.passOverTyping(neighbour);
    },

    // Swiping

    getSwipedItem(): ListItemBase | undefined {
      return this._oSwipe.item;
    },

    /** Hides the swipe content. */
    swipeOut<This>(this: This, then?: (item: ListItemBase, content: Control | null) => void): This {
      const list = this as ListBase;
      const item = list.getSwipedItem();
      list._oSwipe.close();
      if (item) then?.call(list, item, list.getSwipeContent());
      return this;
    },

    exit(): void {
      this._oUpdates.reset();
      this._oKeyboard.destroy();
      this._oGrowingDelegate?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ListBase": ListBase;
  }
}

export default ListBase;
