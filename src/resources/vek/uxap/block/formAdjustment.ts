import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import type View from "vek/ui/core/mvc/View";
import GridData from "vek/ui/layout/GridData";
import sizeClasses, { type Size } from "vek/ui/layout/sizeClasses";
import type BlockBase from "../BlockBase";
import type { LayoutConfiguration } from "./columns";

export interface Fields {
  columns: LayoutConfiguration;
  labelSpan: Record<Size, number>;
  emptySpan: Record<Size, number>;
  breakpoints: LayoutConfiguration;
}

/** A form or a simple form. */
interface AnyForm extends Control {
  getLayout(): Element | string | null;
  setLayout(layout: Element | string): unknown;
  setWidth(width: string): unknown;
}

const SETTERS = {
  columns: "setColumns",
  labelSpan: "setLabelSpan",
  emptySpan: "setEmptySpan",
  breakpoints: "setBreakpoint",
} as const;
/** In pixels: the width of a form's column below which it rather has fewer. */
const LEAST_COLUMN = 240;

const isA = (object: Element | null, name: string) => object?.getMetadata().isKindOf(`vek.ui.layout.form.${name}`);

/** Lines the forms in a block's view up with the columns of its subsection. */
const formAdjustment = {
  _applyFormAdjustment(this: BlockBase): void {
    const view = this._getSelectedViewContent();
    const data = this.getLayoutData();
    const configuration = (this.getParent() as { _oLayoutConfig?: LayoutConfiguration } | null)?._oLayoutConfig;
    const adjustment = this.getFormAdjustment();
    if (adjustment === "None" || !view || !(data instanceof GridData) || !configuration) return;
    let fields: Fields | undefined;
    for (const form of view.getContent() as AnyForm[]) {
      const target = responsivePartOf(form);
      if (!target) continue;
      fields ??= this._computeFormAdjustmentFields(view, data, adjustment, configuration);
      this._applyFormAdjustmentFields(fields, target);
      form.setWidth("100%");
    }
  },

  _computeFormAdjustmentFields(_view: View, data: GridData, adjustment: string, all: LayoutConfiguration): Fields {
    const count = (size: keyof LayoutConfiguration) =>
      adjustment === "OneColumn" ? 1 : Math.ceil(((data._getEffectiveSpan(size) ?? 12) * all[size]) / 12);
    // A block that is narrower on a large screen than on a small one must not lose columns as it grows.
    const M = Math.min(count("M"), count("L"), count("XL"));
    const L = Math.min(count("L"), count("XL"));
    const XL = count("XL");
    return {
      columns: { XL, L, M },
      labelSpan: { XL: 12, L: 12, M: 12, S: 12 },
      emptySpan: { XL: 0, L: 0, M: 0, S: 0 },
      breakpoints: { XL: XL * LEAST_COLUMN + 2, L: L * LEAST_COLUMN + 1, M: M * LEAST_COLUMN },
    };
  },

  _applyFormAdjustmentFields(fields: Fields, target: Element): void {
    const setters = target as unknown as Record<string, (value: number) => void>;
    for (const [field, setter] of Object.entries(SETTERS)) {
      const values: Partial<Record<Size, number>> = fields[field as keyof Fields];
      for (const size of sizeClasses.ALL) if (size in values) setters[setter + size](values[size] as number);
    }
  },
};

/** Gives a form a responsive grid. @returns What takes the grid's settings; nothing for other controls. */
function responsivePartOf(form: AnyForm): Element | undefined {
  if (isA(form, "SimpleForm")) {
    form.setLayout("ResponsiveGridLayout");
    return form;
  }
  if (!isA(form, "Form")) return undefined;
  const former = form.getLayout() as Element | null;
  if (former && isA(former, "ResponsiveGridLayout")) return former;
  const Layout = vek.ui.requireSync("vek/ui/layout/form/ResponsiveGridLayout") as new () => Element;
  const layout = new Layout();
  form.setLayout(layout);
  former?.destroy("KeepDom");
  return layout;
}

export default formAdjustment;
