import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import FormElement, { type RowLabel } from "vek/ui/layout/form/FormElement";
import SmartField from "../smartfield/SmartField";
import SmartLabel from "../smartfield/SmartLabel";
import aliasAggregation from "./aliasAggregation";

interface GroupElement extends Declared<typeof GroupElement> {
  _oSmartLabel?: SmartLabel;
}

/** A row of a smart form. Its `elements` are its `fields`; without a label it shows that of its first field. */
const GroupElement = defineClass("vek.ui.comp.smartform.GroupElement").extends(
  FormElement,
  {
    library: "vek.ui.comp",
    designTime: true,
    aggregations: { elements: { type: "vek.ui.core.Control", singularName: "element" } },
  },
  {
    getLabelControl(): RowLabel | null {
      const given = FormElement.prototype.getLabelControl.call(this);
      if (given || !(this.getFields()[0] instanceof SmartField) || this.lifetime.hasEnded) return given;
      this._oSmartLabel ??= this.lifetime.own(new SmartLabel().setParent(this));
      return this._oSmartLabel;
    },

    getLabelText(): string {
      return (this.getLabelControl() as Partial<SmartLabel> | null)?.getText?.() ?? "";
    },
  },
);

aliasAggregation(GroupElement.prototype, "elements", "fields");

declare global {
  interface VekTypes {
    "vek.ui.comp.smartform.GroupElement": GroupElement;
  }
}

export default GroupElement;
