import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type RenderManager from "vek/ui/core/RenderManager";
import MenuItemBase from "./MenuItemBase";

interface MenuItem extends Declared<typeof MenuItem> {}

/** A command of a menu, or the way into a submenu. */
const MenuItem = defineClass("vek.ui.unified.MenuItem").extends(
  MenuItemBase,
  {
    library: "vek.ui.unified",
    properties: {
      text: { type: "string", group: "Appearance" },
      icon: { type: "vek.ui.core.URI", group: "Appearance" },
    },
  },
  {
    _getIcon(): string {
      return this.getIcon();
    },

    _renderContent(output: RenderManager): void {
      output.element("span", { id: `${this.getId()}-txt`, class: "vekUiMnuItmTxt" }, this.getText());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.MenuItem": MenuItem;
  }
}

export default MenuItem;
