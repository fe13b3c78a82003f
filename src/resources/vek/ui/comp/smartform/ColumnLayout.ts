import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import FormLayout from "vek/ui/layout/form/FormLayout";

interface ColumnLayout extends Declared<typeof ColumnLayout> {}

/** The layout of a smart form. The style sheet makes the columns, and each group and row has a node of its own. */
const ColumnLayout = defineClass("vek.ui.comp.smartform.ColumnLayout").extends(FormLayout, { library: "vek.ui.comp" });

declare global {
  interface VekTypes {
    "vek.ui.comp.smartform.ColumnLayout": ColumnLayout;
  }
}

export default ColumnLayout;
