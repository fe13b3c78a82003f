import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import choices, { type Choosing } from "vek/ui/base/choices";
import Control from "vek/ui/core/Control";
import type Item from "vek/ui/core/Item";
import setAttribute from "vek/ui/core/util/setAttribute";
import type Dialog from "../Dialog";
import type Popover from "../Popover";
import itemSteps from "./itemSteps";
import unshownKeys from "./unshownKeys";

export type Picker = Popover | Dialog;

interface Owner extends Control, Pick<Choosing, "aTextSettings" | "_leave"> {
  _oList?: Control;
  _sPickerType: string;
  getItems(): Item[];
  getItemByKey(key: string): Item | null;
  getPicker(): Picker | null;
  getPickerType(): string;
  createPicker(type: string): Picker;
  isOpen(): boolean;
  close(): unknown;
  onBeforeOpen(): void;
  onAfterOpen(): void;
  onBeforeClose(): void;
  onAfterClose(): void;
  onBeforeRenderingPicker(): void;
  onAfterRenderingPicker(): void;
}

const ownerOf = (control: unknown) => control as Owner;

/** What selects and combo boxes have in common: items, and a picker that shows them. It is made when first needed. */
const pickerMembers = {
  _bindAggregation(name: string, info: StoredBindingInfo): void {
    Control.prototype._bindAggregation.call(ownerOf(this), name, info);
    if (name === "items") unshownKeys.watch(ownerOf(this), info);
  },

  updateModelProperty(...args: Parameters<Control["updateModelProperty"]>): void {
    Control.prototype.updateModelProperty.apply(ownerOf(this), args);
    unshownKeys.markWritten(ownerOf(this), args[0]);
  },

  getItemByKey(key: string): Item | null {
    return (
      ownerOf(this)
        .getItems()
        .find((item) => item.getKey() === key) ?? null
    );
  },

  getSelectableItems(): Item[] {
    return ownerOf(this).getItems().filter(itemSteps.isSelectable);
  },

  getPickerType(): string {
    return ownerOf(this)._sPickerType;
  },

  setPickerType(type: string): void {
    ownerOf(this)._sPickerType = type;
  },

  getPicker(): Picker | null {
    return ownerOf(this).getAggregation("picker");
  },

  /** Makes a new popover or dialog the field's picker, with the list as its content. */
  _adoptPicker(picker: Picker, styleClass: string, list: Control): Picker {
    const owner = ownerOf(this);
    const popover = picker as Popover;
    owner.setAggregation("picker", picker, true);
    popover
      .setHorizontalScrolling(false)
      .addStyleClass(`${styleClass} ${styleClass}-CTX`)
      .attachBeforeOpen(() => choices.begin(owner))
      .attachBeforeOpen(owner.onBeforeOpen, owner)
      .attachAfterOpen(owner.onAfterOpen, owner)
      .attachBeforeClose(owner.onBeforeClose, owner)
      .attachAfterClose(owner.onAfterClose, owner)
      .addEventDelegate({
        onBeforeRendering: () => owner.onBeforeRenderingPicker(),
        onAfterRendering: () => owner.onAfterRenderingPicker(),
      });
    // The field keeps its markup: it may be in the middle of a tap or a keystroke.
    if (list.getParent() === owner) owner.setAggregation("_list", null, true);
    popover.addAggregation("content", list, true);
    return picker;
  },

  /** Called before each opening, for what a picker shows besides the list. */
  addContent(): void {},

  isOpen(): boolean {
    return ownerOf(this).getPicker()?.oPopup._isShown() ?? false;
  },

  open<This>(this: This): This {
    const owner = ownerOf(this);
    if (owner.isOpen() || !owner.getDomRef()) return this;
    const picker = owner.createPicker(owner.getPickerType());
    if ("openBy" in picker) picker.openBy(owner);
    else picker.open();
    return this;
  },

  /** Also while the picker still fades out, and is to open again after that. */
  close<This>(this: This): This {
    ownerOf(this).getPicker()?.close();
    return this;
  },

  /** Without an animation, at whose end the field may stand for another record. @returns Whether it was open. */
  _closeAtOnce(): boolean {
    const owner = ownerOf(this);
    const wasOpen = owner.isOpen();
    owner.close();
    owner.getPicker()?.oPopup.close(0);
    return wasOpen;
  },

  scrollToItem(item?: Item | null): void {
    if (ownerOf(this).isOpen()) item?.getDomRef()?.scrollIntoView({ block: "nearest" });
  },

  /** Tells screen readers that the list belongs to the field, or no longer does. */
  _announceList(isOpen: boolean): void {
    const owner = ownerOf(this);
    const node = owner.getFocusDomRef();
    const listId = isOpen && owner._oList?.getId();
    setAttribute(node, "aria-owns", listId);
    if (!isOpen) node?.removeAttribute("aria-activedescendant");
    for (const part of [owner.getDomRef(), node]) {
      setAttribute(part, "aria-controls", listId);
      if (part?.hasAttribute("aria-expanded")) part.setAttribute("aria-expanded", String(isOpen));
    }
  },

  _handleAriaActiveDescendant(item?: Item | null): void {
    const owner = ownerOf(this);
    const node = owner.getFocusDomRef();
    // A select that shows only an icon is a button, which can have no active descendant.
    setAttribute(node, "aria-activedescendant", owner.isOpen() && node?.role !== "button" && item?.getDomRef()?.id);
  },

  /** Calls the member for the picker's type, such as `onBeforeOpenDialog`, if the class has it. */
  _callForPickerType(prefix: string, type?: string): unknown {
    const name = prefix + (type ?? ownerOf(this).getPickerType());
    return (this as unknown as Record<string, (() => unknown) | undefined>)[name]?.();
  },
};

export default pickerMembers;
