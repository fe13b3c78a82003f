/*
 * Turns a select into one of two levels by marking the drawn items according to their custom data.
 * It also adapts the picker, as dialog or popover, with its own classes, offset and least width,
 * and keeps certain navigation keys from reaching the controls around it. The marks are set
 * directly on the DOM, so they are applied again after each drawing of the list or picker.
 */
import "./library";
import type Dialog from "vek/m/Dialog";
import type Popover from "vek/m/Popover";
import Select from "vek/m/Select";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ScrollBar from "vek/ui/core/ScrollBar";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";

interface HierarchicalSelect extends Declared<typeof selectClass> {}

const UPPER_CASE_PICKER = "vekMSltPickerFirstLevelUpperCase";

/** The bar and the page around the select would act on the key too. */
const keepingInside = (name: "onvekup" | "onvekpageup" | "onvekpagedown" | "onvekhome" | "onvekend") =>
  function (this: object, event: ControlEvent): void {
    // The select handles the key first; stopping the event afterwards only keeps it from the
    // elements further out.
    Select.prototype[name].call(this, event);
    event.stopPropagation();
  };

const selectClass = defineClass("vek.uxap.HierarchicalSelect").extends(
  Select,
  {
    library: "vek.uxap",
    properties: {
      /** Applies to the first level. */
      upperCase: { type: "boolean", group: "Appearance", defaultValue: false },
    },
  },
  {
    setUpperCase<This>(this: This, upperCase?: boolean | null, suppressInvalidate?: boolean): This {
      // The value is read back through the getter below, because null or undefined may be passed
      // in and the property then falls back to its default.
      const select = (this as HierarchicalSelect).setProperty("upperCase", upperCase, suppressInvalidate);
      select.toggleStyleClass("vekUxAPHierarchicalSelectUpperCase", select.getUpperCase());
      // There may be no picker yet; onAfterRenderingPicker sets the same class once it is drawn.
      select.getPicker()?.toggleStyleClass(UPPER_CASE_PICKER, select.getUpperCase());
      return this;
    },

    onvekenter(event: ControlEvent): void {
      // Enter does whatever the space key does.
      this.onvekspace(event);
    },

    onvekup: keepingInside("onvekup"),
    onvekpageup: keepingInside("onvekpageup"),
    onvekpagedown: keepingInside("onvekpagedown"),
    onvekhome: keepingInside("onvekhome"),
    onvekend: keepingInside("onvekend"),

    createList(): ReturnType<Select["createList"]> {
      // The list is also drawn without its picker, when items come and go.
      return Select.prototype.createList.call(this).addEventDelegate({ onAfterRendering: () => this._markLevels() });
    },

    _createDialog(): Dialog {
      const dialog = Select.prototype._createDialog.call(this);
      dialog.getCustomHeader()?.addStyleClass("vekUxAPHierarchicalSelect");
      return dialog;
    },

    _decoratePopover(popover: Popover): void {
      Select.prototype._decoratePopover.call(this, popover);
      // The base decoration runs first, so the settings made here have the last word.
      popover._bAlignsAtEnd = true;
      popover.addEventDelegate({ onAfterRendering: () => this._onAfterRenderingPopover() });
      if (!Device.system.phone) popover.setOffsetX(ScrollBar.getThickness());
    },

    onAfterRenderingPicker(): void {
      Select.prototype.onAfterRenderingPicker.call(this);
      this.getPicker()
        ?.addStyleClass("vekUxAPHierarchicalSelectPicker")
        .toggleStyleClass(UPPER_CASE_PICKER, this.getUpperCase());
      this._markLevels();
    },

    _markLevels(): void {
      // An item with no DOM element is skipped and gets its class after a later drawing. Anything
      // but the boolean true under "secondLevel" counts as first level.
      for (const item of this.getItems()) {
        const level = item.data("secondLevel") === true ? "Second" : "First";
        item.getDomRef()?.classList.add(`vekUxAPHierarchicalSelect${level}Level`);
      }
    },

    _onAfterRenderingPopover(): void {
      const style = this.getPicker()?.getDomRef("cont")?.style;
      const least = HierarchicalSelect.POPOVER_MIN_WIDTH_REM;
      // Only a width in rem is compared: "8rem" becomes "11rem", "12rem" stays, and a width in
      // pixels or an empty one is left alone.
      if (style?.minWidth.endsWith("rem") && Number.parseFloat(style.minWidth) < least) style.minWidth = `${least}rem`;
    },
  },
);

/** A select of two levels: an item with the custom data "secondLevel" belongs to the one before it. */
const HierarchicalSelect = Object.assign(selectClass, { POPOVER_MIN_WIDTH_REM: 11 as number });

declare global {
  interface VekTypes {
    "vek.uxap.HierarchicalSelect": HierarchicalSelect;
  }
}

export default HierarchicalSelect;
