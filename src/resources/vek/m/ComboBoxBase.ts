import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import leftEntries from "vek/ui/base/leftEntries";
import type ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import shownRecords from "vek/ui/base/shownRecords";
import typedText from "vek/ui/base/typedText";
import type Control from "vek/ui/core/Control";
import type { AccessibilityInfo } from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Device from "vek/ui/Device";
import type DataState from "vek/ui/model/DataState";
import type ListBinding from "vek/ui/model/ListBinding";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import Bar from "./Bar";
import Button from "./Button";
import ComboBoxTextField from "./ComboBoxTextField";
import Dialog from "./Dialog";
import getText from "./helpers/getText";
import labelText from "./helpers/labelText";
import sharedText from "./helpers/sharedText";
import RefusedText from "./input/RefusedText";
import refusals from "./input/refusals";
import type Popover from "./Popover";
import createDropdown from "./select/createDropdown";
import ItemInquiry, { type Reading } from "./select/ItemInquiry";
import ItemLoading from "./select/ItemLoading";
import itemSteps from "./select/itemSteps";
import pickerMembers from "./select/pickerMembers";
import unshownKeys from "./select/unshownKeys";

interface ComboBoxBase extends Declared<typeof ComboBoxBase> {
  _oList?: Control;
  _sPickerType: string;
  _oPickerTextField?: ComboBoxTextField;
  _oLoading: ItemLoading;
  bProcessingLoadItemsEvent: boolean;
  /** As opposed to by typing. */
  bOpenedByKeyboardOrButton: boolean;
  bOpenValueStateMessage: boolean;
  bFocusoutDueRendering: boolean;
  /** A text that names no item: mostly, since the items have yet to come. */
  _oRefused: RefusedText;
  /** A text for which the record has no place is only the control's. This tells whether its record is still shown. */
  _isOfKeptText?: () => boolean;
}

const base = ComboBoxTextField.prototype;

/** A text field with items in a picker. A subclass supplies `createPicker`, the list, and what choosing means. */
const ComboBoxBase = defineClass("vek.m.ComboBoxBase").extends(
  ComboBoxTextField,
  {
    library: "vek.m",
    abstract: true,
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.ui.core.Item", singularName: "item", bindable: "bindable" },
      picker: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
      /** Holds the list until there is a picker. */
      _list: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
    },
    events: {
      /** The items are needed, and there are none yet. */
      loadItems: {},
      liveChange: { parameters: { value: { type: "string" }, newValue: { type: "string" } } },
    },
  },
  {
    ...pickerMembers,

    init() {
      this._oRefused = new RefusedText(this);
      base.init.call(this);
      this.setPickerType(Device.system.phone ? "Dialog" : "Dropdown");
      this._oLoading = new ItemLoading(this);
      this.bProcessingLoadItemsEvent = this.bOpenedByKeyboardOrButton = this.bFocusoutDueRendering = false;
      this.bOpenValueStateMessage = true;
    },

    onBeforeRendering() {
      base.onBeforeRendering.call(this);
      this._sDomValue ??= this._oRefused.text;
      this.bFocusoutDueRendering = this._getInput() === document.activeElement;
    },

    onAfterRendering() {
      base.onAfterRendering.call(this);
      if (this.isOpen()) this._announceList(true);
    },

    setValue<This>(this: This, value?: string | number | null): This {
      base.setValue.call(this, value);
      (this as ComboBoxBase)._oRefused.accept();
      return this;
    },

    _showsLastValue(): boolean {
      const { text } = this._oRefused;
      return text === undefined ? base._showsLastValue.call(this) : this._getInput()?.value === text;
    },

    /** Whether the record has a place for items' keys, and none for a free text. */
    _holdsKeyOnly(): boolean {
      return (this.isBound("selectedKey") || this.isBound("selectedKeys")) && !this.isBound("value");
    },

    /** Until the text names an item. */
    _refuseText(text: string): void {
      this._keepText();
      this._oRefused.refuse(text, getText("COMBOBOX_CHOOSE"), this._awaitItems());
      // The value has followed the typing.
      this.setProperty("value", this._lastValue, true);
    },

    /** For a text that may name one of the items that are on their way. */
    _awaitItems(): ItemInquiry | undefined {
      if (this.getItems().length) return undefined;
      // A text that comes back with its record is being looked into already; its new row has no items' binding yet.
      const inquiry = refusals.inquiryOf(this);
      return inquiry ?? (this._oLoading.isStillReading ? new ItemInquiry(this, this._readLater()) : undefined);
    },

    _bindAggregation(name: string, info: StoredBindingInfo): void {
      pickerMembers._bindAggregation.call(this, name, info);
      if (name === "items") this._oLoading.follow(info);
    },

    /** What finds the key, or the keys, of a text among items that are not the control's own. */
    _readLater(): Reading {
      return (text, items) => itemSteps.findTyped(items, text)?.getKey();
    },

    _dropBinding(info: StoredBindingInfo): void {
      base._dropBinding.call(this, info);
      if (info !== this.getBindingInfo("items")) return;
      refusals.inquiryOf(this)?.goOn();
      this._oLoading.leave();
    },

    _keepText(): void {
      this._isOfKeptText = shownRecords.remember(this);
      for (const name of ["selectedKey", "selectedKeys"]) this.getBinding<PropertyBinding>(name)?._watchRecord?.();
    },

    updateBindingContext(...args: Parameters<Control["updateBindingContext"]>): void {
      const items = this.getBinding<ListBinding>("items");
      const context = items?.getContext();
      base.updateBindingContext.apply(this, args);
      // The other record has items of its own.
      if (items?.isRelative() && items.getContext() !== context) this._oLoading.leave();
      this._dropKeptText();
      unshownKeys.mark(this);
    },

    _onValueDelivered(name: string): void {
      base._onValueDelivered.call(this, name);
      this._dropKeptText();
      unshownKeys.mark(this);
    },

    /** A refused text stays marked as such. */
    refreshDataState(name: string, dataState: DataState): void {
      if (this._oRefused.text === undefined) base.refreshDataState.call(this, name, dataState);
    },

    /** Once the record has gone, or somebody else has changed what the text was to replace. */
    _dropKeptText(): void {
      const isReplaced = this._oRefused.text !== undefined && !leftEntries.shownBy(this);
      if (!isReplaced && this._isOfKeptText?.() !== false) return;
      this._isOfKeptText = undefined;
      showing.run(this, () => this.setValue(this._getOwnText()));
    },

    /** What the field shows while nothing is entered as text. */
    _getOwnText: (): string => "",

    _closeChoices(): boolean {
      this._oLoading.forget();
      return this._closeAtOnce();
    },

    createDropdown(): Popover {
      return createDropdown(this);
    },

    /** What happens in the dialog's text field is handled as if it happened in the combo box. */
    createDialog(): Dialog {
      const field = new ComboBoxTextField({ showButton: false, width: "100%" });
      const types = ["input", "paste", "compositionend", "vekdown", "vekup", "vekpagedown", "vekpageup", "vekenter"];
      const passOn = (event: ControlEvent) => this._handleEvent(event);
      this._oPickerTextField = field.addDelegate(Object.fromEntries(types.map((type) => [`on${type}`, passOn])));
      return new Dialog({
        stretch: true,
        subHeader: new Bar({ contentMiddle: field }).addStyleClass("vekMFieldHeader"),
        beginButton: new Button({ press: () => this.close() }).setText(getText("MSGBOX_CLOSE")),
        initialFocus: field,
        afterOpen: () => offerToReplace(field),
        ariaLabelledBy: sharedText("SELECT_OPTIONS"),
      });
    },

    getPickerTextField(): ComboBoxTextField | null {
      return this._oPickerTextField ?? null;
    },

    getList(): Control | undefined {
      return this._oList;
    },

    hasLoadItemsEventListeners(): boolean {
      return this.hasListeners("loadItems");
    },

    /** Runs the callback once there are items. A later request of the same name takes the place of an earlier one. */
    loadItems(callback?: () => void, options?: { name?: string; busyIndicator?: boolean }): void {
      this._oLoading.request(callback, options);
    },

    /** The list is not part of the field's markup, whose drawing would break off the word that is being composed. */
    invalidate(origin?: ManagedObject): void {
      if (!origin || (origin !== this._oList && origin !== this.getPicker())) base.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      base.invalidateAggregation.call(this, name, child);
      if (name !== "items") return;
      this._oLoading.endSoon();
      unshownKeys.markSoon(this);
    },

    /** An answer without any entry ends the loading too. */
    updateItems(): void {
      this.updateAggregation("items");
      this._oLoading.endSoon();
    },

    /** Shows all items again. */
    clearFilter(): void {},

    oninput(event: ControlEvent) {
      if (event.srcControl === this._oPickerTextField) this.updateDomValue(this._oPickerTextField.getValue());
      else base.oninput.call(this, event);
      if (!event.isMarked("invalid")) this._reportTyping(true);
    },

    getOpenArea(): HTMLElement | null {
      return this.getDomRef("arrow");
    },

    ontap(event: ControlEvent) {
      base.ontap.call(this, event);
      if (dom.containsOrEquals(this.getOpenArea(), event.target)) this.onvekshow(event);
    },

    onvekshow(event: ControlEvent) {
      if (!this._isChangeable()) return;
      event.setMarked();
      event.preventDefault();
      if (!this.getItems().length) this.getBinding<ListBinding>("items")?._readFailedAgain?.();
      if (this.isOpen()) {
        this.close();
      } else if (this.getItems().length > 0 || this.hasLoadItemsEventListeners() || this._oLoading.isReading) {
        this.bOpenedByKeyboardOrButton = true;
        this.clearFilter();
        this.open();
      }
    },

    onvekhide(event: ControlEvent) {
      this.onvekshow(event);
    },

    onvekescape(event: ControlEvent) {
      if (this.isOpen()) {
        this.onvekshow(event);
        return;
      }
      // Who has typed the refused text once more gives it up, too.
      if (typedText.isOf(this)) this._oRefused.accept();
      base.onvekescape.call(this, event);
    },

    onvektabnext() {
      this.close();
    },

    onvektabprevious() {
      this.close();
    },

    onfocusout(event: ControlEvent) {
      base.onfocusout.call(this, event);
      this.getDomRef()?.classList.remove("vekMFocus");
    },

    onvekfocusleave(event: ControlEvent) {
      if (this._leadsIntoPicker(event)) {
        event.setMarked();
        return;
      }
      this._oLoading.forget();
      if (this.getPickerType() === "Dropdown") this.close();
      base.onvekfocusleave.call(this, event);
    },

    _leadsIntoPicker({ relatedControlId }: ControlEvent): boolean {
      const entered = ElementRegistry.byId(relatedControlId)?.getFocusDomRef();
      return dom.containsOrEquals(this.getPicker()?.getDomRef(), entered);
    },

    /** The message would cover the list. */
    shouldValueStateMessageBeOpened(): boolean {
      return base.shouldValueStateMessageBeOpened.call(this) && !this.hasStyleClass("vekMComboBoxBasePressed");
    },

    onBeforeOpen(): void {
      if (!this.bProcessingLoadItemsEvent) this.loadItems();
      this.fireEvent("_open");
      this.closeValueStateMessage();
      this.addStyleClass("vekMComboBoxBasePressed");
      this._announceList(true);
      this.addContent();
      this._callForPickerType("onBeforeOpen");
    },

    onBeforeOpenDialog(): void {
      const field = this._oPickerTextField;
      const title = labelText(this);
      (this.getPicker() as Dialog).setTitle(title).setShowHeader(title !== "");
      field?.setValue(this.getValue()).setPlaceholder(this.getPlaceholder() || getText("SEARCHFIELD_PLACEHOLDER"));
      field?.setTextDirection(this.getTextDirection()).setTextAlign(this.getTextAlign());
    },

    onBeforeRenderingPicker(): void {},
    onAfterRenderingPicker(): void {},
    onBeforeRenderingList(): void {},
    onAfterRenderingList(): void {},
    onAfterOpen(): void {},

    onBeforeClose(): void {
      this.bOpenedByKeyboardOrButton = false;
      this._announceList(false);
      this.removeStyleClass("vekMComboBoxBasePressed");
      this._refreshValueStateMessage();
    },

    onAfterClose(): void {
      if (!this.isOpen()) this.clearFilter();
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { ...base.getAccessibilityInfo.call(this), role: "combobox", type: getText("ACC_CTR_TYPE_COMBO") };
    },

    exit() {
      this.destroyAggregation("picker", true);
      base.exit.call(this);
    },
  },
);

/**
 * Who opens the list looks for another entry, so the next key takes the place of the present one. A quick user has begun to
 * type or select by now, and goes on.
 */
function offerToReplace(field: ComboBoxTextField): void {
  if (field.getSelectedText()) return;
  if (field._showsLastValue()) field._doSelect();
  else field._moveCaretToEnd();
}

declare global {
  interface VekTypes {
    "vek.m.ComboBoxBase": ComboBoxBase;
  }
}

export default ComboBoxBase;
