/*
 * Draws a picker's cells as a grid, opening and closing the row elements from within one loop over
 * a flat list.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type Picker from "./Picker";

export default function renderPicker(output: RenderManager, picker: Picker, rootClass: string): void {
  const cells = picker._getCells();
  // Without a positive column count all cells share one row, so 5 cells are 20% wide each.
  const columns = picker.getColumns() > 0 ? picker.getColumns() : cells.length;
  output.open("div", {
    root: picker,
    class: rootClass,
    title: picker.getTooltip_AsString(),
    aria: { role: "grid", readonly: true, multiselectable: false },
  });
  for (const [index, { idSuffix, text, selected, disabled, attributes }] of cells.entries()) {
    if (index % columns === 0) output.open("div", { role: "row" });
    output.open("div", {
      id: `${picker.getId()}-${idSuffix}`,
      class: ["vekUiCalItem", selected && "vekUiCalItemSel", disabled && "vekUiCalItemDsbl"],
      tabindex: -1,
      ...attributes,
      style: { width: `${100 / columns}%` },
      aria: { role: "gridcell", selected, disabled: disabled || undefined },
    });
    output.writeEscaped(text).close("div");
    // The last row may be short: 10 cells in 4 columns close their rows after indexes 3, 7 and 9.
    if ((index + 1) % columns === 0 || index === cells.length - 1) output.close("div");
  }
  output.close("div");
}
