/*
 * Extends `Select` with app-owned buttons that are shown in its picker. The `buttons` association
 * holds only ids; `addContent` resolves them and places the buttons in the picker, and the remove
 * methods take them out of both. Focus is handled across the two parts: Tab leads from the select
 * to the buttons, and moving to one of them does not count as leaving.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ControlEvent } from "vek.util.events";
import type Bar from "./Bar";
import type Button from "./Button";
import type Dialog from "./Dialog";
import Select from "./Select";

interface ActionSelect extends Declared<typeof ActionSelect> {}

const base = Select.prototype;

/** A select with buttons under its items. They stay the app's: the picker only borrows them. */
const ActionSelect = defineClass("vek.m.ActionSelect").extends(
  Select,
  {
    library: "vek.m",
    associations: { buttons: { type: "vek.m.Button", multiple: true, singularName: "button" } },
  },
  {
    init() {
      base.init.call(this);
      this.getList().addDelegate({ onfocusin: () => this.onfocusinList() });
    },

    _getButtonControls(): Button[] {
      // Ids with no registered element are dropped, as `flatMap` flattens the empty array away.
      return this.getButtons().flatMap((id) => (ElementRegistry.byId(id) as Button | undefined) ?? []);
    },

    hasContent(): boolean {
      // Buttons alone are enough to count as content, even without items.
      return base.hasContent.call(this) || this.getButtons().length > 0;
    },

    addContent(): void {
      for (const button of this._getButtonControls()) this.getPicker()?.addAggregation("content", button);
    },

    createPickerCloseButton: (): Button | undefined => undefined,

    /** A press on the selected item leads back. Where there is none, a phone's whole screen would be a trap. */
    _onBeforeOpenDialog(): void {
      base._onBeforeOpenDialog.call(this);
      const header = (this.getPicker() as Dialog).getCustomHeader() as Bar;
      // Cleared on each opening, so that close buttons do not pile up and one from an earlier
      // opening goes once an item is selected.
      header.destroyContentRight();
      // Calls the base method, since the override above returns nothing.
      if (!this.getSelectedItem()) header.addContentRight(base.createPickerCloseButton.call(this) as Button);
    },

    onAfterRenderingPicker(): void {
      base.onAfterRenderingPicker.call(this);
      const name = `${this.getRenderer().ACTION_SELECT_CSS_CLASS}Picker`;
      this.getPicker()?.addStyleClass(`${name} ${name}-CTX`);
    },

    removeButton(which: Button | string | number): string | null {
      // An index is resolved before the association changes; one out of range leaves the picker
      // untouched.
      const button = typeof which === "number" ? this.getButtons()[which] : which;
      if (button) this.getPicker()?.removeAggregation("content", button);
      return this.removeAssociation("buttons", which);
    },

    removeAllButtons(): string[] {
      for (const id of this.getButtons()) this.getPicker()?.removeAggregation("content", id);
      return this.removeAllAssociation("buttons");
    },

    /** Behind a phone's dialog, the select cannot take the focus. */
    onfocusinList(): void {
      if (this.getPickerType() !== "Dialog" && document.activeElement !== this.getList().getDomRef()) this.focus();
    },

    onvektabnext(event: ControlEvent) {
      this._tabToFirstOf(this._getButtonControls(), event);
    },

    onvektabprevious(event: ControlEvent) {
      // Reversing is harmless, as `_getButtonControls` returns a new array each time.
      this._tabToFirstOf(this._getButtonControls().reverse(), event);
    },

    _tabToFirstOf(buttons: Button[], event: ControlEvent): void {
      // While the picker is closed, Tab is left to whatever holds the select.
      if (event.isMarked() || !this.getEnabled() || !this.isOpen()) return;
      // Marked even if no button can take the focus; Tab then keeps its default effect, because
      // `preventDefault` is not reached.
      event.setMarked();
      const button = buttons.find((one) => one.getEnabled() && one.getVisible());
      if (!button) return;
      button.focus();
      event.preventDefault();
    },

    onvekfocusleave(event: ControlEvent) {
      // The buttons belong to the open select, so the inherited handling of a lost focus is
      // skipped when one of them receives it.
      if (!this.getButtons().includes(event.relatedControlId ?? "")) base.onvekfocusleave.call(this, event);
    },

    exit() {
      // Comes before the base clean-up, so that the borrowed buttons are out of the picker by
      // then.
      this.removeAllButtons();
      base.exit.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ActionSelect": ActionSelect;
  }
}

export default ActionSelect;
