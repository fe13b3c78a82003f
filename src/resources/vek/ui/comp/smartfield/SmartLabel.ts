import "../library";
import Label from "vek/m/Label";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import SmartField from "./SmartField";

interface SmartLabel extends Declared<typeof SmartLabel> {}

/** A label that takes its text from its smart field, unless it has one of its own. */
const SmartLabel = defineClass("vek.ui.comp.smartfield.SmartLabel").extends(
  Label,
  { library: "vek.ui.comp" },
  {
    renderer: "vek.m.LabelRenderer",

    getText(): string {
      const field = ElementRegistry.byId(this.getLabelForRendering());
      return this.getProperty("text") || (field instanceof SmartField ? field.getComputedTextLabel() : "");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.comp.smartfield.SmartLabel": SmartLabel;
  }
}

export default SmartLabel;
