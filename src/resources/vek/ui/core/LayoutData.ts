import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "./Element";

interface LayoutData extends Declared<typeof LayoutData> {}

/** Tells a layout how to place the element that holds it. */
const LayoutData = defineClass("vek.ui.core.LayoutData").extends(
  Element,
  {
    library: "vek.ui.core",
    abstract: true,
  },
  {
    /** A change concerns the layout, not the markup of the element. */
    invalidate(): void {
      const holder = this.getParent();
      if (holder instanceof LayoutData) holder.invalidate();
      else if (holder instanceof Element) holder._notifyLayoutDataChange();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.LayoutData": LayoutData;
  }
}

export default LayoutData;
