import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import findLayoutData from "../findLayoutData";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import type { Found } from "./FormLayout";
import FormLayout from "./FormLayout";
import GridContainerData from "./GridContainerData";

interface GridLayout extends Declared<typeof GridLayout> {}

/** Arranges a form in a table of sixteen columns. A group takes all of them, or half. */
const GridLayout = defineClass("vek.ui.layout.form.GridLayout").extends(
  FormLayout,
  {
    library: "vek.ui.layout",
    properties: { singleColumn: { type: "boolean", defaultValue: false } },
  },
  {
    contentOnAfterRendering(row: FormElement, control: Control): void {
      FormLayout.prototype.contentOnAfterRendering.call(this, row, control);
      this._stretch(control);
    },

    toggleContainerExpanded(_group: FormContainer): void {
      this.invalidate();
    },

    onLayoutDataChange(_event: ControlEvent): void {
      if (this.getDomRef()) this.invalidate();
    },

    _isHalf(group: FormContainer): boolean {
      return !this.getSingleColumn() && Boolean(findLayoutData(group, GridContainerData)?.getHalfGrid());
    },

    getContainerRenderedDomRef(_group: FormContainer): HTMLElement | null {
      return null;
    },

    getElementRenderedDomRef(row: FormElement): HTMLElement | null {
      if (this._isHalf(row.getParent() as FormContainer)) return null;
      return this.getRenderer().checkFullSizeElement(this, row) ? null : row.getDomRef();
    },

    onvektabnext(event: ControlEvent): void {
      this.tabForward(event);
    },

    onvektabprevious(event: ControlEvent): void {
      this.tabBack(event);
    },

    /** @param left With it, the last field that begins at or before this place in the page is found. */
    findFieldOfElement(row: FormElement, index: number, left?: number): Found | null {
      if (left === undefined) return this.findPrevFieldOfElement(row, index);
      if (!row.getVisible()) return null;
      const candidates = row.getFields().filter((field, position) => position === 0 || leftOf(field) <= left);
      return candidates.map((field) => this._getDomRef(field)).findLast(Boolean);
    },

    _findFieldInLineWith(control: Control, row: FormElement): Found {
      return this.findFieldOfElement(row, 0, leftOf(control)) ?? undefined;
    },
  },
);

function leftOf(control: Control): number {
  return control.$().offset()?.left ?? 0;
}

declare global {
  interface VekTypes {
    "vek.ui.layout.form.GridLayout": GridLayout;
  }
}

export default GridLayout;
