import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const types = {
  /** With `Multi` a click selects one row, unless Ctrl or Shift is held; with `MultiToggle` every click toggles. */
  SelectionMode: enumeration("MultiToggle", "Multi", "Single", "None"),
  /** Where a click selects: anywhere in the row, on its check box only, or in a row that has no check box. */
  SelectionBehavior: enumeration("Row", "RowSelector", "RowOnly"),
  /** With `Auto` the table is as high as its container, and shows the rows that fit. */
  VisibleRowCountMode: enumeration("Fixed", "Auto"),
  SortOrder: enumeration("Ascending", "Descending"),
};

/** For `getDomRef`. The key followed by "-content" gives what the scrollbar scrolls. */
const SharedDomRef = { HorizontalScrollBar: "hsb", VerticalScrollBar: "vsb" } as const;

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.table", typeof types> {}
}

export default defineLibrary(
  { name: "vek.ui.table", dependencies: ["vek.ui.core", "vek.m"], description: "Vek Pelto library of grid tables" },
  { ...types, SharedDomRef },
);
