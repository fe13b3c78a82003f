import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type RenderManager from "vek/ui/core/RenderManager";
import type { ControlEvent } from "vek.util.events";
import type Menu from "./Menu";
import MenuItemBase from "./MenuItemBase";

interface MenuTextFieldItem extends Declared<typeof MenuTextFieldItem> {}

/** An item with a labelled field, such as a column's filter. Enter chooses it. */
const MenuTextFieldItem = defineClass("vek.ui.unified.MenuTextFieldItem").extends(
  MenuItemBase,
  {
    library: "vek.ui.unified",
    properties: {
      label: { type: "string", group: "Appearance" },
      icon: { type: "vek.ui.core.URI", group: "Appearance" },
      value: { type: "string", group: "Misc" },
    },
  },
  {
    _getIcon(): string {
      return this.getIcon();
    },

    _renderContent(output: RenderManager, menu: Menu): void {
      const id = `${this.getId()}-tf`;
      output.element("label", { for: id, class: "vekUiMnuTfItemLbl" }, this.getLabel()).element("input", {
        id,
        class: "vekUiMnuTfItemTf",
        value: this.getValue(),
        autocomplete: "off",
        disabled: !menu.checkEnabled(this),
      });
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef("tf");
    },

    _takeKeys(): void {
      this.getFocusDomRef()?.focus({ preventScroll: true });
    },

    /** A click is the way into the field, not a choice. */
    onclick(event: ControlEvent): void {
      event.stopPropagation();
      this._takeKeys();
    },

    oninput(event: ControlEvent): void {
      this.setProperty("value", (event.target as HTMLInputElement).value, true);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.MenuTextFieldItem": MenuTextFieldItem;
  }
}

export default MenuTextFieldItem;
