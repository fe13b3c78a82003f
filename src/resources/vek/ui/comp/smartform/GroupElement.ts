import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import FormElement, { type RowLabel } from "vek/ui/layout/form/FormElement";
import SmartField from "../smartfield/SmartField";
import SmartLabel from "../smartfield/SmartLabel";
import aliasAggregation from "./aliasAggregation";
import JoinedLabel from "./JoinedLabel";
import shownFields from "./shownFields";

interface GroupElement extends Declared<typeof GroupElement> {
  _oSmartLabel?: SmartLabel;
  /** Not the app's own, but a key user's: what the service drops later goes from it. */
  _bIsAdded?: boolean;
  /** Added, too, but the app had the fields on show by itself then. */
  _bStandsBy?: boolean;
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
    /** Not where the service hides all that it has, nor beside the app's own rows for what a key user has added. */
    getVisible(): boolean {
      const fields = this.getFields();
      const isHidden = (field: Control) => field instanceof SmartField && field._oRights.isHidden;
      if (!this.getProperty("visible") || (fields.length > 0 && fields.every(isHidden))) return false;
      return !(this._bIsAdded && shownFields.areInAppRows(this));
    },

    getLabelControl(): RowLabel | null {
      const given = FormElement.prototype.getLabelControl.call(this);
      if (given || !(this.getFields()[0] instanceof SmartField) || this.lifetime.hasEnded) return given;
      this._oSmartLabel ??= this.lifetime.own(new SmartLabel().setParent(this));
      return this._oSmartLabel;
    },

    _onFieldRendered(field: Control): void {
      FormElement.prototype._onFieldRendered.call(this, field);
      const label = this.getLabelControl();
      if (label instanceof JoinedLabel) label.followFields();
      if (this._bIsAdded && field instanceof SmartField && field.isMissing()) {
        field.setVisible(false);
        if (!this.getFields().some((other) => other.getVisible())) this.setVisible(false);
      }
    },

    /** Whether the label is just what the service calls the fields. */
    isNamedByService(): boolean {
      const label = this.getLabelControl();
      return label instanceof SmartLabel && !label.getProperty("text");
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
