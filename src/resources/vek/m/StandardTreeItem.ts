import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Picture } from "./helpers/ImageHelper";
import TreeItemBase from "./TreeItemBase";

interface StandardTreeItem extends Declared<typeof StandardTreeItem> {}

/** A node with a title, and at will an icon. */
const StandardTreeItem = defineClass("vek.m.StandardTreeItem").extends(
  TreeItemBase,
  { library: "vek.m", properties: { title: { type: "string" }, icon: { type: "vek.ui.core.URI" } } },
  {
    _getIconControl(): Picture {
      return this._getPicture("icon", { src: this.getIcon() }, ["vekMSTIIcon"]);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.StandardTreeItem": StandardTreeItem;
  }
}

export default StandardTreeItem;
