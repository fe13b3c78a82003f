/*
 * Shows one group's labels and fields in a grid of their own and takes its settings from the form
 * layout. For each control, `_getLayoutDataForControl` returns the control's own grid data or else
 * fills the layout's single shared object from `cellPlacement`. Whether a main grid is in use
 * decides who follows size changes: the main grid for all groups, or this grid by itself.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import findLayoutData from "../../findLayoutData";
import Grid from "../../Grid";
import GridData from "../../GridData";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import type ResponsiveGridLayout from "../ResponsiveGridLayout";
import cellPlacement from "./cellPlacement";

interface GroupGrid extends Declared<typeof GroupGrid> {
  _oLayout: ResponsiveGridLayout;
  _oGroup: FormContainer;
}

/** The grid that shows the labels and fields of one group. They remain the children of their rows. */
const GroupGrid = defineClass("vek.ui.layout.form.responsive.GroupGrid").extends(
  Grid,
  { library: "vek.ui.layout" },
  {
    renderer: "vek.ui.layout.GridRenderer",

    // Computed from the group at each call, so no list has to be kept in step with the rows.
    getContent(): Control[] {
      return this._oGroup._getVisibleElements().flatMap((row) => row._getControls());
    },

    /** The answer holds only until the next control is asked for. */
    _getLayoutDataForControl(control: Control): GridData | undefined {
      const labelClass =
        (control.getParent() as FormElement).getLabelControl() === control ? "vekUiFormElementLbl" : "";
      const own = findLayoutData(control, GridData);
      if (own) {
        if (labelClass) own._setStylesInternal(labelClass);
        return own;
      }
      const { span, linebreak } = cellPlacement(this._oLayout, control);
      const shared = this._oLayout._oSharedData;
      // All three values are written each time, even an empty class, or those of the previous
      // control would remain.
      shared.setSpan(span).setLinebreak(linebreak)._setStylesInternal(labelClass);
      return shared;
    },

    _getAccessibleRole(): string | null {
      const items = this._oLayout._oItems;
      // A group with a panel, or one shown without the main grid, gets no role here.
      return items.isMainUsed && !items.panelOf(this._oGroup) ? "form" : null;
    },

    onAfterRendering() {
      if (this._oLayout._oItems.isMainUsed) this._onParentResize();
      else Grid.prototype.onAfterRendering.call(this);
    },

    /** All groups change their size together, with the main grid. */
    _onParentResize(): void {
      // `main` may not have a size yet; then the classes stay as they are.
      const { isMainUsed, main } = this._oLayout._oItems;
      if (!isMainUsed) {
        // The breakpoints are passed on before the inherited handler runs, so that it works with
        // the layout's current values.
        this._oLayout._passBreakpoints(this);
        Grid.prototype._onParentResize.call(this);
      } else if (main?._sMedia) this._toggleClass(main._sMedia);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.responsive.GroupGrid": GroupGrid;
  }
}

export default GroupGrid;
