/*
 * Works out the span text and line break for a control that has no grid data. The label's spans
 * are settled first, and then the fields without data share what the label, the empty columns and
 * the fields with data leave of the twelve. It changes nothing; the caller puts the result into
 * grid data.
 */
import type Control from "vek/ui/core/Control";
import findLayoutData from "../../findLayoutData";
import GridData from "../../GridData";
import sizeClasses, { type Size } from "../../sizeClasses";
import type FormContainer from "../FormContainer";
import type FormElement from "../FormElement";
import type ResponsiveGridLayout from "../ResponsiveGridLayout";

type Spans = Record<Size, number>;

const gridDataOf = (control: Control | FormContainer | null) => findLayoutData(control, GridData);
const spanText = (spanOf: (size: Size) => number) => sizeClasses.ALL.map((size) => size + spanOf(size)).join(" ");

/** Where a label or a field without grid data of its own stands in its group's grid. */
export default function cellPlacement(layout: ResponsiveGridLayout, control: Control) {
  const row = control.getParent() as FormElement;
  const label = row.getLabelControl();
  const labelSpans = findLabelSpans(layout, row);
  if (control === label) return { span: spanText((size) => labelSpans[size]), linebreak: true };

  // The empty array makes `flatMap` leave out fields that have no grid data.
  const given = row.getFields().flatMap((field) => gridDataOf(field) ?? []);
  const sharing = row.getFields().filter((field) => !gridDataOf(field));
  const isFirst = sharing[0] === control;
  const span = spanText((size) => {
    // With the label on a line of its own, each sharing field also takes a full line at the
    // smallest size.
    if (size === "S" && labelSpans.S >= 12) return 12;
    const emptySpan: number = layout.getProperty(`emptySpan${size}`);
    let room = 12 - (emptySpan < 0 && size === "XL" ? layout.getEmptySpanL() : emptySpan);
    // A label of 12 columns stands above the fields and takes no room from their line.
    if (label && labelSpans[size] < 12) room -= labelSpans[size];
    for (const data of given) {
      const taken = data._getEffectiveSpan(size) ?? (size === "XL" ? data._getEffectiveSpan("L") : undefined);
      // A span as wide as the remaining room or wider isn't subtracted, so the room stays above
      // zero for the others.
      if (taken && taken < room) room -= taken;
    }
    // The first field takes the remainder: a label of 4 leaves 8 columns, which three fields split
    // into 4, 2 and 2. No field falls below 1.
    return Math.max(Math.floor(room / sharing.length) + (isFirst ? room % sharing.length : 0), 1);
  });
  return { span, linebreak: isFirst && !label };
}

function findLabelSpans(layout: ResponsiveGridLayout, row: FormElement): Spans {
  let [L, M] = [layout.getLabelSpanL(), layout.getLabelSpanM()];
  if (layout.getAdjustLabelSpan()) {
    const isFullWidth =
      gridDataOf(row.getParent() as FormContainer)?._getEffectiveSpanLarge() === 12 ||
      layout._getForm()?.getFormContainers().length === 1 ||
      layout.getColumnsL() === 1;
    // With the defaults, an only group uses the M value 3 at size L too, instead of 4.
    if (isFullWidth) L = M;
    else if (layout.getColumnsM() > 1) M = L;
  }
  const own = gridDataOf(row.getLabelControl());
  // The label's own span overrides the adjusted one, and must be known before XL, which falls back
  // to L.
  L = own?._getEffectiveSpanLarge() ?? L;
  return {
    XL: own?._getEffectiveSpanXLarge() ?? (layout.getLabelSpanXL() < 0 ? L : layout.getLabelSpanXL()),
    L,
    M: own?._getEffectiveSpanMedium() ?? M,
    S: own?._getEffectiveSpanSmall() ?? layout.getLabelSpanS(),
  };
}
