import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";

interface GridElementData extends Declared<typeof GridElementData> {}

/** How many cells of a `GridLayout` a label or a field takes. */
const GridElementData = defineClass("vek.ui.layout.form.GridElementData").extends(LayoutData, {
  library: "vek.ui.layout",
  properties: {
    hCells: { type: "vek.ui.layout.form.GridElementCells", defaultValue: "auto" },
    vCells: { type: "int", defaultValue: 1 },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.form.GridElementData": GridElementData;
  }
}

export default GridElementData;
