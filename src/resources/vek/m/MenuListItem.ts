import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import type { Picture } from "./helpers/ImageHelper";
import ListItemBase from "./ListItemBase";

interface MenuListItem extends Declared<typeof MenuListItem> {}

/** An entry of a menu that is shown as a list. */
const MenuListItem = defineClass("vek.m.MenuListItem").extends(
  ListItemBase,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      titleTextDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      icon: { type: "vek.ui.core.URI" },
      iconDensityAware: { type: "boolean", defaultValue: true },
      startsSection: { type: "boolean", defaultValue: false },
    },
    associations: {
      /** What the row stands for; the row leads on if that has `items` of its own. */
      menuItem: { type: "vek.ui.core.Element", multiple: false },
    },
  },
  {
    /** The separator stands in front of the row, and only the whole list can draw it anew. */
    invalidate(): void {
      const list = this.getList();
      if (!list) ListItemBase.prototype.invalidate.call(this);
      else if (!this._sRenderPhase) list.invalidate();
    },

    _hasSubItems(): boolean {
      const items = vek.ui.getCore().byId(this.getMenuItem())?.getAggregation<unknown[] | null>("items");
      return Boolean(items?.length);
    },

    _getImage(): Picture {
      const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware() };
      return this._getPicture("img", settings, ["vekMMenuLIImgThumb"]);
    },

    _getIconArrowRight(): Control {
      return this._getMark("Navigation");
    },

    exit(): void {
      this.invalidate();
      ListItemBase.prototype.exit.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.MenuListItem": MenuListItem;
  }
}

export default MenuListItem;
