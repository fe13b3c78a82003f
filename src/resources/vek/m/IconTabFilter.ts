import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import Item from "vek/ui/core/Item";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";
import type IconTabHeader from "./IconTabHeader";

interface IconTabFilter extends Declared<typeof IconTabFilter> {
  _oImageControl?: Picture;
  /** Of an entry in the overflow list: the tab that it stands for. */
  _tabFilter?: IconTabFilter;
}

/** One tab: an icon, a count and a text. Without content of its own it shows that of its bar. */
const IconTabFilter = defineClass("vek.m.IconTabFilter").extends(
  Item,
  {
    library: "vek.m",
    interfaces: ["vek.m.IconTab"],
    properties: {
      visible: { type: "boolean", defaultValue: true },
      count: { type: "string", group: "Data" },
      /** For the tab that stands for all items: a large count instead of the icon. */
      showAll: { type: "boolean", defaultValue: false },
      icon: { type: "vek.ui.core.URI" },
      iconColor: { type: "vek.ui.core.IconColor", defaultValue: "Default" },
      iconDensityAware: { type: "boolean", defaultValue: true },
      design: { type: "vek.m.IconTabFilterDesign", defaultValue: "Vertical" },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
  },
  {
    _getNonEmptyKey(): string {
      return this.getKey() || this.getId();
    },

    _getImageControl(addedClasses: string[], parent: Element, removedClasses?: string[]): Picture {
      const properties = {
        src: this.getIcon(),
        densityAware: this.getIconDensityAware(),
        useIconTooltip: false,
        // Without a text, the icon names the tab.
        decorative: this.getText() !== "",
        alt: this.getTooltip_AsString() ?? "",
      };
      const [id, current] = [`${this.getId()}-icon`, this._oImageControl];
      this._oImageControl = ImageHelper.getImageControl(id, current, parent, properties, addedClasses, removedClasses);
      return this._oImageControl;
    },

    invalidate(origin?: ManagedObject): void {
      if (origin?.sParentAggregationName === "content") this._invalidateContent();
      else Item.prototype.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name === "content") this._invalidateContent();
      else Item.prototype.invalidateAggregation.call(this, name, child);
    },

    /** The content is drawn by the bar, and only for the selected tab. */
    _invalidateContent(): void {
      const header = this.getParent() as IconTabHeader | null;
      if (header?.oSelectedItem === this) header._getBar()?.invalidate();
    },

    exit() {
      this._oImageControl?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.IconTabFilter": IconTabFilter;
  }
}

export default IconTabFilter;
