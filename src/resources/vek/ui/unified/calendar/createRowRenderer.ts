/*
 * Builds the renderer for a row of cells from a few settings: root class, key attribute, larger
 * unit and format skeletons. The returned render opens the root through cellMarkup, writes the
 * headings if they are shown, and then one cell for each shown date. The visible text is short,
 * while the full date goes into the description for assistive technology.
 */
import DateFormat from "vek/ui/core/format/DateFormat";
import type RenderManager from "vek/ui/core/RenderManager";
import cellMarkup from "./cellMarkup";
import legendItemsOf from "./legendItemsOf";
import type { Row } from "./rowMembers";
import type { Unit } from "./units";

interface Look {
  rootClass: string;
  /** The attribute that holds a cell's date, and its pattern. */
  key: [attribute: string, pattern: string];
  /** What the line above the cells names. */
  largerUnit: Unit;
  /**
   * Formats for the text in the cell, the full description and the heading above a run.
   */
  skeletons: { text: string; full: string; heading: string };
}

/** The renderer of a row of hours or of months. */
export default function createRowRenderer({ rootClass, key: [keyAttribute, pattern], largerUnit, skeletons }: Look) {
  return {
    render(output: RenderManager, row: Row): void {
      const id = row.getId();
      // The names on the left rely on the order of this list. All three formats follow the primary
      // calendar and read the dates as UTC.
      const [text, full, heading] = [skeletons.text, skeletons.full, skeletons.heading].map((format) =>
        DateFormat.getInstance({ format, calendarType: row.getPrimaryCalendarType(), UTC: true }),
      );
      // Stays Gregorian whatever calendar is shown, so a date has the same key, and thus the same
      // id, in all of them.
      const keyFormat = DateFormat.getInstance({ pattern, calendarType: "Gregorian", UTC: true });
      const legendItems = legendItemsOf(row);
      // Taken once, so that all cells compare with the same moment. The comparison is by time
      // value and matches just if _fromLocal cuts to the row's unit as the shown dates are cut.
      const now = row._fromLocal(new Date());

      cellMarkup.openRoot(output, row, [rootClass, "vekUiCalRow"]);
      if (row._getShowHeader()) {
        output.open("div", { id: `${id}-Head`, class: "vekUiCalRowHead" });
        // The runs get ids with a number after -Head, so they do not clash with the id of the
        // surrounding element.
        cellMarkup.renderRuns(output, row, largerUnit, (date) => heading.format(date));
        output.close("div");
      }
      output.open("div", { id: `${id}-items`, class: "vekUiCalItems", role: "row" });
      for (const date of row._getShownDates()) {
        const cell = cellMarkup.describe(row, date, legendItems);
        const key = keyFormat.format(date);
        output.open("div", {
          id: `${id}-${key}`,
          tabindex: -1,
          [keyAttribute]: key,
          class: ["vekUiCalItem", date.getTime() === now.getTime() && "vekUiCalItemNow", cell.classes],
          style: { width: `${100 / row._getCount()}%` },
          title: cell.tooltip,
          aria: {
            role: "gridcell",
            selected: cell.selected,
            disabled: cell.disabled || undefined,
            description: full.format(date) + cell.labelEnd,
            describedby: cell.describedBy.join(" "),
          },
        });
        output.element("span", { class: "vekUiCalItemText" }, text.format(date)).close("div");
      }
      // Closes the row of cells and then the root that openRoot has left open.
      output.close("div").close("div");
    },
  };
}
