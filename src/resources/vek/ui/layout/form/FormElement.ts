/*
 * Ties a row's label to its fields. The label is a control or a text, for which the row makes a
 * label of its own; getLabelControl hides the difference. While a label is in the row, its
 * isRequired answers for the fields as well, and it points to the first field. The field methods
 * keep one rendering delegate on the fields and update that pointer. After a field has rendered,
 * the row tells its group, and renders the label anew if the required state has changed since the
 * label last asked.
 */
import "../library";
import type Label from "vek/m/Label";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Element from "vek/ui/core/Element";
import type { ControlEvent } from "vek.util.events";
import type FormContainer from "./FormContainer";
import FormHelper from "./FormHelper";

/** Any control with the interface `vek.ui.core.Label`. */
export type RowLabel = Control & Partial<Pick<Label, "isRequired" | "setAlternativeLabelFor" | "getRequired">>;

interface FormElement extends Declared<typeof FormElement> {
  /** Shows a label that was given as a text. */
  _oLabel: Label | undefined;
  /**
   * One object shared by the row's fields, since removeDelegate needs the very object that was
   * added.
   */
  _oFieldDelegate: { oElement: FormElement; onAfterRendering(event: ControlEvent): void };
  /** The label's own `isRequired`, while the row answers for it. */
  _fnOwnRequired: (() => boolean) | undefined;
  /** What the label was last told. */
  _bRequired: boolean | undefined;
}

/** A row of a form: a label and its fields. */
const FormElement = defineClass("vek.ui.layout.form.FormElement").extends(
  Element,
  {
    library: "vek.ui.layout",
    designTime: true,
    properties: { visible: { type: "boolean", defaultValue: true } },
    defaultAggregation: "fields",
    aggregations: {
      label: { type: "vek.ui.core.Label", altTypes: ["string"], multiple: false },
      fields: { singularName: "field" },
    },
  },
  {
    init() {
      this._oFieldDelegate = { oElement: this, onAfterRendering: (event) => this._onFieldRendered(event.srcControl) };
    },

    setLabel<This>(this: This, label?: Control | string | null): This {
      const row = this as FormElement;
      // The check comes before the release, so that a rejected label leaves the old one in working
      // order.
      row.validateAggregation("label", label, false);
      // This has to run while getLabelControl still returns the old label, which gets its own
      // isRequired back here. It also keeps replacements from stacking up when a text label is
      // reused.
      row._releaseLabel();
      row.setAggregation("label", label);
      // The label made from a text takes precedence in getLabelControl, so it must go when a
      // control or nothing follows it, or it would hide the new label.
      if (typeof label !== "string") {
        row._oLabel?.destroy();
        row._oLabel = undefined;
      } else if (row._oLabel) row._oLabel.setText(label);
      else row._oLabel = FormHelper.createLabel(label).setParent(row);

      const control = row.getLabelControl();
      if (control?.isRequired) {
        // The original is kept for _releaseLabel. The replacement records each answer in
        // _bRequired, which _onFieldRendered compares with the present state.
        row._fnOwnRequired = control.isRequired;
        control.isRequired = () => (row._bRequired = row._isRequired());
      }
      row._updateLabelFor();
      return this;
    },

    // Destroying the aggregation doesn't reach a label made from a text; setLabel(null) destroys
    // that one.
    destroyLabel<This>(this: This): This {
      (this as FormElement).destroyAggregation("label").setLabel(null);
      return this;
    },

    // For a text the aggregation holds just the string, so the row's own label is looked at first.
    getLabelControl(): RowLabel | null {
      return this._oLabel ?? this.getAggregation<RowLabel | null>("label");
    },

    _releaseLabel(): void {
      const label = this.getLabelControl();
      if (label && this._fnOwnRequired) label.isRequired = this._fnOwnRequired;
      this._fnOwnRequired = undefined;
      label?.setAlternativeLabelFor?.(null);
    },

    // In a row without fields, null takes the reference away.
    _updateLabelFor(): void {
      this.getLabelControl()?.setAlternativeLabelFor?.(this.getFields()[0] ?? null);
    },

    // The label is asked too, so it can be marked by its own property when no field is required.
    // Controls without getRequired count as not required.
    _isRequired(): boolean {
      return this._getControls().some((control: RowLabel) => control.getRequired?.() === true);
    },

    /** The label, if there is one, and the fields. */
    _getControls(): Control[] {
      const label = this.getLabelControl();
      return label ? [label, ...this.getFields()] : this.getFields();
    },

    addField<This>(this: This, field?: Control | null): This {
      (this as FormElement).addAggregation("fields", field)._adoptField(field);
      return this;
    },

    insertField<This>(this: This, field?: Control | null, index?: number): This {
      (this as FormElement).insertAggregation("fields", field, index)._adoptField(field);
      return this;
    },

    _adoptField(field?: Control | null): void {
      field?.addDelegate(this._oFieldDelegate);
      this._updateLabelFor();
    },

    removeField(field?: Control | string | number | null): Control | null {
      const removed = this.removeAggregation<Control>("fields", field);
      // Without this the field would go on reporting to this row after moving elsewhere.
      removed?.removeDelegate(this._oFieldDelegate);
      this._updateLabelFor();
      return removed;
    },

    removeAllFields(): Control[] {
      // The delegates come off first, while getFields still lists the fields.
      for (const field of this.getFields()) field.removeDelegate(this._oFieldDelegate);
      const removed = this.removeAllAggregation<Control>("fields");
      this._updateLabelFor();
      return removed;
    },

    destroyFields<This>(this: This): This {
      const row = this as FormElement;
      for (const field of row.getFields()) field.removeDelegate(row._oFieldDelegate);
      row.destroyAggregation("fields")._updateLabelFor();
      return this;
    },

    /** The binding works through the accessors above, which look after the delegate and the label. */
    updateFields(): void {
      this.updateAggregation("fields");
    },

    enhanceAccessibilityState(control: Element, state: Record<string, unknown>): Record<string, unknown> {
      const label = this.getLabelControl();
      if (!label || label === control) return state;
      const ids: string[] = String(state.labelledby ?? "").match(/\S+/g) ?? [];
      // The label's id goes in front and isn't entered twice: for a label L, "a b" becomes "L a
      // b", while "a L" stays as it is.
      if (!ids.includes(label.getId())) state.labelledby = [label.getId(), ...ids].join(" ");
      return state;
    },

    _getGroup(): Partial<FormContainer> | null {
      return this.getParent() as Partial<FormContainer> | null;
    },

    _onFieldRendered(field: Control): void {
      this._getGroup()?.contentOnAfterRendering?.(this, field);
      // Until the label has been asked, _bRequired is undefined, which equals neither true nor
      // false, so nothing happens. If the last answer was false and a field is now required, false
      // === !true holds and the label renders again.
      if (this._bRequired === !this._isRequired()) this.getLabelControl()?.invalidate();
    },

    onLayoutDataChange(event: ControlEvent): void {
      this._getGroup()?.onLayoutDataChange?.(event);
    },

    getRenderedDomRef(): HTMLElement | null {
      return this._getGroup()?.getElementRenderedDomRef?.(this) ?? null;
    },

    // The label made from a text is in no aggregation, so the row destroys it itself.
    exit() {
      this._oLabel?.destroy();
      this._oLabel = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.FormElement": FormElement;
  }
}

export default FormElement;
