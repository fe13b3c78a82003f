/*
 * Declares layout data that is itself a holder of layout data: multipleLayoutData takes the
 * entries for the different layouts. Nothing here chooses among them, so a layout has to look
 * through the aggregation.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "./LayoutData";

interface VariantLayoutData extends Declared<typeof VariantLayoutData> {}

/** Layout data for several kinds of layout; each picks its own. */
const VariantLayoutData = defineClass("vek.ui.core.VariantLayoutData").extends(LayoutData, {
  library: "vek.ui.core",
  aggregations: {
    multipleLayoutData: { type: "vek.ui.core.LayoutData", singularName: "multipleLayoutData" },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.core.VariantLayoutData": VariantLayoutData;
  }
}

export default VariantLayoutData;
