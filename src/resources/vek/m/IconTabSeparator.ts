/*
 * Provides the item that stands between tabs in a header. It holds no selection and takes no
 * input: the header's renderer draws it as a plain line, or asks it for an image control if an
 * icon is set. That control belongs to the separator and is destroyed with it.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";

interface IconTabSeparator extends Declared<typeof IconTabSeparator> {
  _oImageControl?: Picture;
}

/** A line between tabs, or an icon that leads from one step of a process to the next. */
const IconTabSeparator = defineClass("vek.m.IconTabSeparator").extends(
  Element,
  {
    library: "vek.m",
    interfaces: ["vek.m.IconTab"],
    properties: {
      icon: { type: "vek.ui.core.URI", defaultValue: "" },
      iconDensityAware: { type: "boolean", defaultValue: true },
    },
  },
  {
    _getImageControl(classes: string[], parent: Element): Picture {
      const properties = { src: this.getIcon(), densityAware: this.getIconDensityAware(), useIconTooltip: false };
      const id = `${this.getId()}-icon`;
      // The control of the last call is handed in again, so that a redraw can go on using it.
      this._oImageControl = ImageHelper.getImageControl(id, this._oImageControl, parent, properties, classes);
      return this._oImageControl;
    },

    exit() {
      this._oImageControl?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.IconTabSeparator": IconTabSeparator;
  }
}

export default IconTabSeparator;
