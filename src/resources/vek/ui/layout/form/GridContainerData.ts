import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";

interface GridContainerData extends Declared<typeof GridContainerData> {}

/** Places a group in a `GridLayout`. */
const GridContainerData = defineClass("vek.ui.layout.form.GridContainerData").extends(LayoutData, {
  library: "vek.ui.layout",
  properties: {
    halfGrid: { type: "boolean", defaultValue: false },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.form.GridContainerData": GridContainerData;
  }
}

export default GridContainerData;
