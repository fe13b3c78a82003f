import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import IconPool from "vek/ui/core/IconPool";
import type Item from "vek/ui/core/Item";
import setAttribute from "vek/ui/core/util/setAttribute";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import Device from "vek/ui/Device";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import leaveFocus from "./input/leaveFocus";
import type ValueStateMessage from "./input/ValueStateMessage";
import valueStateMembers from "./input/valueStateMembers";
import "./library";
import SelectList from "./SelectList";
import itemSteps from "./select/itemSteps";
import keepItemsInList, { type ListKeeper } from "./select/keepItemsInList";
import pickerMembers from "./select/pickerMembers";
import selectKeys from "./select/selectKeys";
import selectPicker from "./select/selectPicker";
import singleSelectionMembers from "./select/singleSelectionMembers";
import unshownKeys from "./select/unshownKeys";

type ValueState = VekTypes["vek.ui.core.ValueState"];

interface Select extends Declared<typeof Select>, ListKeeper {
  _sPickerType: string;
  sTypedChars: string;
  /** The letter that was pressed last since the focus came. */
  _sLastLetter?: string;
  /** The selection that the app knows of; `change` fires when the user settles on another. */
  _oSelectionOnFocus: Item | null;
  /** The key that the select has taken for want of one. */
  _sForcedKey?: string;
  _bProcessChange: boolean;
  _bFocusoutDueRendering: boolean;
  _oValueStateMessage?: ValueStateMessage;
}

/** A drop-down choice among items. */
const Select = defineClass("vek.m.Select").extends(
  Control,
  {
    library: "vek.m",
    designTime: true,
    properties: {
      name: { type: "string", defaultValue: "" },
      enabled: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
      maxWidth: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      selectedKey: { type: "string", group: "Data", defaultValue: "" },
      selectedItemId: { type: "string", defaultValue: "" },
      icon: { type: "vek.ui.core.URI", defaultValue: "" },
      type: { type: "vek.m.SelectType", defaultValue: "Default" },
      /** Makes the select as wide as the selected text. */
      autoAdjustWidth: { type: "boolean", defaultValue: false },
      textAlign: { type: "vek.ui.core.TextAlign", defaultValue: "Initial" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      valueState: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      valueStateText: { type: "string", defaultValue: "" },
      /** Without a key, the first item is selected, unless a model gives the key: then nobody has chosen any. */
      forceSelection: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.ui.core.Item", singularName: "item", bindable: "bindable" },
      picker: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
      /** Holds the list until there is a picker. */
      _list: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
    },
    associations: {
      /** Its accessors take and give the item itself. */
      ...({ selectedItem: { type: "vek.ui.core.Item", multiple: false } } as object),
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { change: { parameters: { selectedItem: { type: "vek.ui.core.Item" } } } },
  },
  {
    ...singleSelectionMembers,
    ...pickerMembers,
    ...selectPicker,
    ...selectKeys,
    ...valueStateMembers,

    aLimitSettings: ["items"] as readonly string[],
    aTextSettings: [] as readonly string[],
    aEntrySettings: ["selectedItemId", "selectedKey"] as readonly string[],

    init() {
      this._oSelectionOnFocus = null;
      this._bFocusoutDueRendering = this._bProcessChange = false;
      this.sTypedChars = "";
      this.setPickerType(Device.system.phone ? "Dialog" : "Popover");
      this._oList = this.createList();
      this._oList.attachEvent("_itemsChange", (event: VekEvent) => this._onItemsChange(event.getParameter("item")));
      this.setAggregation("_list", this._oList, true);
    },

    createList(): SelectList {
      this._oList = new SelectList({
        width: "100%",
        keyboardNavigationMode: Device.system.phone ? "Delimited" : "None",
      })
        .addStyleClass(`${this.getRenderer().CSS_CLASS}List-CTX`)
        .addEventDelegate({ ontap: () => this.close() })
        .attachSelectionChange(this.onSelectionChange, this);
      return this._oList;
    },

    getList(): SelectList {
      return this._oList;
    },

    /** Has those of another filter awaited without the former ones. */
    updateItems(): void {
      this.updateAggregation("items");
    },

    _onItemsChange(item?: Item): void {
      if (this._bIsBeingDestroyed) return;
      this._selectIfAwaited(item);
      unshownKeys.markSoon(this);
      this.invalidate();
    },

    updateBindingContext(...args: Parameters<Control["updateBindingContext"]>): void {
      Control.prototype.updateBindingContext.apply(this, args);
      unshownKeys.mark(this);
    },

    _onValueDelivered(): void {
      unshownKeys.mark(this);
    },

    /** The key goes with an item that the app takes out; it stays while a binding replaces the items. */
    removeItem(which: Item | string | number): Item | null {
      const selected = this.getSelectedItem();
      const removed = this.removeAggregation<Item>("items", which);
      if (removed && removed === selected && !this.isBound("items")) this.setSelectedKey("");
      return removed;
    },

    onBeforeRendering() {
      this._dropForcedKey();
      const pending = this._isChanged() && this.isSelectionSynchronized();
      const known = this._oSelectionOnFocus;
      this._synchronizeSelection();
      // A drawing does not settle what the user is still choosing.
      if (pending && this._bProcessChange) this._oSelectionOnFocus = known;
      this._bFocusoutDueRendering = this.getDomRef() === document.activeElement;
      this.closeValueStateMessage();
    },

    onAfterRendering() {
      this._tellChanges(this.getDomRef() === document.activeElement);
      if (!this.getEnabled()) this.close();
      if (!this.isOpen()) return;
      this._showOpenState(true);
      this._handleAriaActiveDescendant(this.getSelectedItem());
    },

    getDefaultSelectedItem(): Item | null {
      return this.getItems().find(itemSteps.isEnabled) ?? null;
    },

    _getItemForEmptyKey(): Item | null {
      if (!this.getForceSelection()) return null;
      const hasNoKey = (item: Item) => item.getKey() === "" && itemSteps.isEnabled(item);
      const standsIn = this.isBound("selectedKey") ? null : this.getDefaultSelectedItem();
      const item = this.getItems().find(hasNoKey) ?? standsIn;
      this._sForcedKey = item?.getKey();
      return item;
    },

    /** A key that nobody has asked for is not waited for when other items have come. */
    _dropForcedKey(): void {
      const key = this.getSelectedKey();
      const isForced = key === this._sForcedKey && !this.isBound("selectedKey");
      if (isForced && this.getItems().length > 0 && !this.getItemByKey(key)) this.setSelectedKey("");
    },

    _showSelection(): void {
      this._oSelectionOnFocus = this.getSelectedItem();
      this.setValue(this._getSelectedItemText());
    },

    _getSelectedItemText(item?: Item | null): string {
      return (item ?? this.getSelectedItem())?.getText() ?? "";
    },

    /** Shows a text as the select's value. */
    setValue<This>(this: This, text: string): This {
      const select = this as Select;
      const label = select.bOutput && select.getDomRef("label");
      if (!label) return this;
      dom.setText(label, text);
      select.getDomRef("input")?.setAttribute("value", select.getSelectedKey());
      return this;
    },

    /** Follows the user to an item, which the model hears of when the user settles on it. */
    _moveTo(item: Item | null): void {
      if (!item) return;
      choices.begin(this);
      choices.propose(this, () => this.setSelection(item));
      this.setValue(this._getSelectedItemText(item));
      this.scrollToItem(item);
      this._handleAriaActiveDescendant(item);
    },

    _revertSelection(): void {
      choices.takeBack(this);
    },

    onSelectionChange(event: VekEvent): void {
      this._moveTo(event.getParameter("selectedItem"));
      this.close();
      this._checkSelectionChange();
    },

    /** Whether the user has chosen something that the app has yet to hear of. */
    _isChanged(): boolean {
      return this.getSelectedItem() !== this._oSelectionOnFocus;
    },

    _checkSelectionChange(): void {
      const selectedItem = this.getSelectedItem();
      const isChanged = this._isChanged();
      if (selectedItem) this._oSelectionOnFocus = selectedItem;
      const isStored = choices.commit(this);
      if (selectedItem && (isChanged || isStored)) this.fireChange({ selectedItem });
    },

    /** What the keys have led to is the selection already, but the app has not heard of it. */
    _leave(): boolean {
      const wasOpen = this._closeAtOnce();
      this._checkSelectionChange();
      if (wasOpen) leaveFocus(this);
      return wasOpen;
    },

    _isClosed(): boolean {
      return !this.getEnabled() || !this.getDomRef()?.checkVisibility();
    },

    isOpenArea(node: Node): boolean {
      return dom.containsOrEquals(this.getDomRef(), node);
    },

    ontouchstart(event: ControlEvent) {
      event.setMarked();
      if (this.getEnabled() && this.isOpenArea(event.target)) this._showPressed(true);
    },

    ontouchend() {
      this._showPressed(this.isOpen());
    },

    ontouchcancel() {
      this._showPressed(this.isOpen());
    },

    ontap(event: ControlEvent) {
      event.setMarked();
      if (this.getEnabled() && this.isOpenArea(event.target)) this.toggleOpenState();
    },

    _showPressed(isPressed: boolean): void {
      this.getDomRef()?.classList.toggle("vekMSltPressed", isPressed);
    },

    /** To screen readers, but only of what its user changes: the value that comes with the data is no news. */
    _tellChanges(tell: boolean): void {
      this.getDomRef()?.setAttribute("aria-live", tell ? "polite" : "off");
    },

    onfocusin(event: ControlEvent) {
      this._tellChanges(true);
      if (!this._bFocusoutDueRendering && !this._bProcessChange && !this.getPicker()?.isOpen()) {
        this._oSelectionOnFocus = this.getSelectedItem();
      }
      this._bProcessChange = true;
      this._bFocusoutDueRendering = false;
      this.lifetime.start("message", 100, () => this._refreshValueStateMessage());
      if (event.target !== this.getFocusDomRef()) this.focus();
    },

    onfocusout() {
      this._tellChanges(false);
      this.closeValueStateMessage();
    },

    onvekfocusleave(event: ControlEvent) {
      const entered = ElementRegistry.byId(event.relatedControlId)?.getDomRef();
      if (dom.containsOrEquals(this.getPicker()?.getDomRef(), entered)) return;
      this._bProcessChange = false;
      this._sLastLetter = undefined;
      if (this.getPickerType() === "Popover") this.close();
      this._checkSelectionChange();
    },

    setValueState<This>(this: This, state?: ValueState | null): This {
      const select = this as Select;
      const former = select.getValueState();
      const present = select.setProperty("valueState", state, true).getValueState();
      if (present === former) return this;
      setAttribute(select.getDomRefForValueState(), "aria-invalid", present === "Error" && "true");
      setAttribute(select.getDomRef(), "title", select._getTitle());
      select.updateValueStateClasses(present, former);
      select._refreshValueStateMessage();
      return this;
    },

    updateValueStateClasses(present: ValueState, former: ValueState): void {
      const toggle = (state: ValueState, isOn: boolean) => {
        if (state === "None") return;
        this.$().toggleClass(`vekMSltState vekMSlt${state}`, isOn);
        this.$("label").toggleClass(`vekMSltLabelState vekMSltLabel${state}`, isOn);
        this.$("arrow").toggleClass("vekMSltArrowState", isOn);
      };
      toggle(former, false);
      toggle(present, true);
    },

    getDomRefForValueState(): HTMLElement | null {
      return this.getDomRef();
    },

    shouldValueStateMessageBeOpened(): boolean {
      return this.getValueState() !== "None" && this.getEnabled() && !this.isOpen();
    },

    /** The list is drawn in the picker only; the style sheet keeps room for the longest texts. */
    _isShadowListRequired(): boolean {
      return false;
    },

    _getTitle(): string {
      return ValueStateSupport.enrichTooltip(this, this.getTooltip_AsString()) || this._getIconText();
    },

    _getIconText(): string {
      return (this.getType() === "IconOnly" && IconPool.getIconInfo(this.getIcon())?.text) || "";
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const isIcon = this.getType() === "IconOnly";
      return {
        role: this.getRenderer().getAriaRole(this),
        type: getText(isIcon ? "ACC_CTR_TYPE_BUTTON" : "ACC_CTR_TYPE_COMBO"),
        description: isIcon ? this.getTooltip_AsString() || this._getIconText() : this._getSelectedItemText(),
        focusable: this.getEnabled(),
        enabled: this.getEnabled(),
      };
    },

    exit() {
      this.destroyAggregation("picker", true);
      this._oValueStateMessage?.destroy();
    },
  },
);

EnabledPropagator.call(Select.prototype);

keepItemsInList(Select.prototype);

declare global {
  interface VekTypes {
    "vek.m.Select": Select;
  }
}

export default Select;
