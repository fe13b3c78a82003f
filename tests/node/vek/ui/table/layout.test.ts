/*
 * Checks the cells of a table's header, with their extent over columns and rows, and the scroll
 * position at which the last row ends at the bottom of the view. Both are computed from counts and
 * heights alone, without a rendered table.
 */
import layOutHeader from "vek/ui/table/grid/layOutHeader";
import positionEndingAt from "vek/ui/table/grid/positionEndingAt";
import { expect, test } from "vitest";

// A column is its number of labels, then the spans; "!" hides it. A cell is column.label, then its extent.
test.each([
  ["one level", "1 0 1", "0.0 1.-1 2.0"],
  ["a group between plain columns", "1 2:2 1 1", "0.0|2 1.0-2 3.0|2 / 1.1 2.0"],
  ["a covered column loses its own upper label", "2:2 2 2", "0.0-2 2.0 / 0.1 1.1 2.1"],
  ["a group outlasts its first column", "!2:3 1 1 1", "0.0-2 3.0|2 / 1.0 2.0"],
  ["a level without visible labels goes", "!2 1", "1.0"],
  ["a span beyond the end", "1 2:9 1", "0.0|2 1.0-2 / 1.1 2.0"],
  ["three levels with a gap", "3:3,2 1 1", "0.0-3 / 0.1-2 2.0|2 / 0.2 1.0"],
])("header: %s", (_, columns, expected) => {
  const rows = layOutHeader(
    columns.split(" ").map((column) => {
      // `!2:3` is a hidden column with two labels, the upper of which spans three columns. Without
      // a colon the span is 1.
      const [count, spans = "1"] = column.replace("!", "").split(":");
      return { labelCount: Number(count), spans: spans.split(",").map(Number), isVisible: column[0] !== "!" };
    }),
  );
  const cells = rows.map((row) =>
    row.map(
      ({ column, label, colspan, rowspan }) =>
        `${column}.${label}${colspan > 1 ? `-${colspan}` : ""}${rowspan > 1 ? `|${rowspan}` : ""}`,
    ),
  );
  expect(cells.map((row) => row.join(" ")).join(" / ")).toBe(expected);
});

test.each([
  [[40, 40], 100, 0],
  [[40, 40, 40, 40], 80, 2],
  [[40, 40, 40, 40], 80.3, 2],
  [[40, 40, 40, 40], 100, 1.5],
  [[40, 40, 200], 100, 2.5],
  [[], 100, 0],
])("rows of %j end in a view of %d at the position %d", (heights, view, position) => {
  // A position counts rows and may have a fraction: four rows of 40 in a view of 100 leave 20 for
  // half of the second row, hence 1.5. In a view of 80.3 the odd 0.3 pixels don't count.
  expect(positionEndingAt(heights.length, view, (index) => heights[index])).toBe(position);
});
