/*
 * Offers the tabs of a strip in a picker and lets a listener of `change` refuse a choice. A tap in
 * the list arrives at `onSelectionChange`, a choice made with the keys at `_checkSelectionChange`,
 * and both ask through `_offer`. `_oSelectionOnFocus` holds the last choice that was let through,
 * and a refusal must leave it unchanged.
 */
import "./library";
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type Item from "vek/ui/core/Item";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import Bar from "./Bar";
import Dialog from "./Dialog";
import InputBase from "./InputBase";
import type Popover from "./Popover";
import Select from "./Select";
import TabStripItem from "./TabStripItem";
import TabStripSelectList from "./TabStripSelectList";

interface TabStripSelect extends Declared<typeof selectClass> {}

/**
 * The gap is 2 inside a compact area and 3 elsewhere. Before the first drawing there is no element
 * to ask, so the answer is 3.
 */
const gapOf = (select: Select): number => (select.getDomRef()?.closest(".vekUiSizeCompact") ? 2 : 3);

const selectClass = defineClass("vek.m.TabStripSelect").extends(
  Select,
  { library: "vek.m" },
  {
    init(): void {
      // The gap is set before the picker is made because `_decoratePopover` reads it. All selects
      // share this value, so `onAfterRenderingPicker` measures again for its own select.
      TabStripSelect.SPACE_BETWEEN_SELECT_BUTTON_AND_POPOVER = gapOf(this);
      Select.prototype.init.call(this);
      this.createPicker(this.getPickerType());
    },

    createList(): TabStripSelectList {
      // A tap closes the picker unless it hits a close button, so several tabs can be closed in a
      // row.
      const ontap = ({ target }: ControlEvent) => target.closest(".vekMTabStripItemCloseBtn") || this.close();
      return new TabStripSelectList({
        width: "100%",
        keyboardNavigationMode: Device.system.phone ? "Delimited" : "None",
      })
        .addEventDelegate({ ontap })
        .attachSelectionChange(this.onSelectionChange, this);
    },

    _decoratePopover(popover: Popover): void {
      popover.setPlacement("Vertical").setOffsetY(TabStripSelect.SPACE_BETWEEN_SELECT_BUTTON_AND_POPOVER);
      popover.addStyleClass("vekContrastPlus");
    },

    _createDialog(): Dialog {
      // The field only shows the current choice. `_onBeforeOpenDialog` expects it to be the first
      // content on the left of the header.
      const field = new InputBase({ width: "100%", editable: false }).addStyleClass("vekMTSSltInput vekMSltInput");
      const header = new Bar({ contentLeft: field }).addStyleClass("vekMTSSltBar vekMSltBar");
      header.attachBrowserEvent("tap", () => this.close());
      return new Dialog({ stretch: true, customHeader: header }).addStyleClass("vekMTSSltDialog");
    },

    _onBeforeOpenDialog(): void {
      const dialog = this.getPicker() as Dialog;
      const [field] = (dialog.getCustomHeader() as Bar).getContentLeft() as InputBase[];
      const item = this.getSelectedItem();
      // Without a selection the header text and the initial focus stay as they were.
      if (!item) return;
      field.setValue(item.getText()).setTextDirection(this.getTextDirection()).setTextAlign(this.getTextAlign());
      dialog.setInitialFocus(item.getId());
    },

    /** The popover ends where the button does. It mirrors the offset itself in right-to-left pages. */
    onAfterRenderingPicker(): void {
      Select.prototype.onAfterRenderingPicker.call(this);
      if (this.getPickerType() !== "Popover") return;
      const popover = this.getPicker() as Popover;
      // A popover 300 wide on a button 40 wide has a surplus of 260. The offset of -260 then
      // brings the two right edges together.
      const surplus = (popover.getDomRef()?.offsetWidth ?? 0) - (this.getDomRef()?.offsetWidth ?? 0);
      popover.setProperty("offsetX", -surplus, true).setProperty("offsetY", gapOf(this), true)._fnPlace();
    },

    getDefaultSelectedItem(): Item | null {
      // Only on phones does the button show a label, so only there is a default choice needed.
      return Device.system.phone ? Select.prototype.getDefaultSelectedItem.call(this) : null;
    },

    _getItemForEmptyKey(): Item | null {
      return this.getDefaultSelectedItem();
    },

    setValue<This>(this: This, text: string): This {
      const select = this as TabStripSelect;
      Select.prototype.setValue.call(select, text);
      // The star follows the selected item and not the text, so the selection must be up to date
      // by now. Away from phones the button has no star and nothing is toggled.
      const isModified = (select.getSelectedItem() as TabStripItem | null)?.getModified?.();
      const mark = select.getDomRef()?.querySelector(`.${TabStripItem.CSS_CLASS_STATE}`);
      mark?.classList.toggle(TabStripItem.CSS_CLASS_STATE_INVISIBLE, !isModified);
      return this;
    },

    onSelectionChange(event: VekEvent): void {
      const item: Item = event.getParameter("selectedItem");
      // The list asks before it moves its selection. Preventing its event makes it keep the old
      // one, and the picker stays open.
      if (!this._offer(item)) {
        event.preventDefault();
        return;
      }
      this.close()._moveTo(item);
      choices.commit(this);
    },

    /** For what the user has settled on with the keys. */
    _checkSelectionChange(): void {
      const item = this.getSelectedItem();
      // The offer is made only if the item differs from the last accepted one. No item, an
      // unchanged item and an accepted one all end in the commit.
      if (item && item !== this._oSelectionOnFocus && !this._offer(item)) this._revertSelection();
      else choices.commit(this);
    },

    _offer(selectedItem: Item): boolean {
      // `fireChange` overwrites the remembered item before any listener answers. If A is
      // remembered and B is refused, the field goes from A to B and back to A, so a later B is
      // offered again.
      const known = this._oSelectionOnFocus;
      const isAccepted = Boolean(this.fireChange({ selectedItem }));
      if (!isAccepted) this._oSelectionOnFocus = known;
      return isAccepted;
    },

    fireChange(parameters?: Parameters<Select["fireChange"]>[0]): boolean {
      // This is recorded first so that listeners already find the new item. Without an item it
      // becomes null.
      this._oSelectionOnFocus = parameters?.selectedItem ?? null;
      return Boolean(this.fireEvent("change", parameters, true));
    },
  },
);

/** The drop-down that lists all tabs of a tab strip. A listener can veto its `change`. */
const TabStripSelect = Object.assign(selectClass, {
  CSS_CLASS: "vekMTSSlt",
  CSS_CLASS_INVISIBLE: "vekMSltInvisible",
  SPACE_BETWEEN_SELECT_BUTTON_AND_POPOVER: 3,
});

declare global {
  interface VekTypes {
    "vek.m.TabStripSelect": TabStripSelect;
  }
}

export default TabStripSelect;
