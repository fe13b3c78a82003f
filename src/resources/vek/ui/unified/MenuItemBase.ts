import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type RenderManager from "vek/ui/core/RenderManager";
import dom from "vek.util.dom";
import "./library";
import type Menu from "./Menu";

interface MenuItemBase extends Declared<typeof MenuItemBase> {}

/** What all items of a menu share. A kind of item writes its own content into the row. */
const MenuItemBase = defineClass("vek.ui.unified.MenuItemBase").extends(
  Element,
  {
    library: "vek.ui.unified",
    properties: {
      enabled: { type: "boolean", group: "Behavior", defaultValue: true },
      visible: { type: "boolean", group: "Behavior", defaultValue: true },
      /** Draws a line above the item. */
      startsSection: { type: "boolean", group: "Behavior", defaultValue: false },
    },
    defaultAggregation: "submenu",
    aggregations: { submenu: { type: "vek.ui.unified.Menu", multiple: false } },
    events: {
      select: { parameters: { item: { type: "vek.ui.unified.MenuItemBase" }, ctrlKey: { type: "boolean" } } },
    },
  },
  {
    render(output: RenderManager, menu: Menu): void {
      const submenu = this.getSubmenu();
      const isDisabled = !menu.checkEnabled(this);
      output.open("li", {
        root: this,
        class: ["vekUiMnuItm", isDisabled && "vekUiMnuItmDsbl"],
        title: this.getTooltip_AsString(),
        aria: {
          role: "menuitem",
          disabled: isDisabled || null,
          haspopup: submenu ? "menu" : null,
          expanded: submenu ? submenu.bOpen : null,
        },
      });
      output.open("span", { class: "vekUiMnuItmIco", "aria-hidden": true });
      if (this._getIcon()) output.writeIcon(this._getIcon(), null, { title: null, "aria-label": null });
      output.close("span");
      this._renderContent(output, menu);
      if (submenu) output.element("span", { class: "vekUiMnuItmSbMnu", "aria-hidden": true });
      output.close("li");
    },

    _getIcon(): string {
      return "";
    },

    _renderContent(_output: RenderManager, _menu: Menu): void {},

    /** Shows or removes the mark of the item that the mouse or the keys are on. */
    hover(isHovered: boolean, menu: Menu): void {
      this.getDomRef()?.classList.toggle("vekUiMnuItmHov", isHovered);
      if (isHovered) this._takeKeys(menu);
    },

    /** The focus may still be in another item's field. */
    _takeKeys(menu: Menu): void {
      const root = menu.getDomRef();
      if (dom.containsOrEquals(root, document.activeElement)) root?.focus({ preventScroll: true });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.MenuItemBase": MenuItemBase;
  }
}

export default MenuItemBase;
