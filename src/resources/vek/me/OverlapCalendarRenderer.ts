/*
 * Draws the control as three parts: the calendar, a strip of cells for overlaps, and, once
 * `_aRows` is set, a grid with one labelled line per row. Each cell gets an id from its line and
 * column. The painting code later finds the cells by these ids to add classes and colours, so both
 * sides must build them alike.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type OverlapCalendar from "./OverlapCalendar";

const CLASS = "vekMeOverlapCalendar";

/** Writes the empty rows, onto which the control paints its events. */
const OverlapCalendarRenderer = {
  render(output: RenderManager, control: OverlapCalendar): void {
    const calendar = control._getCalendar();
    const count = calendar._getDaysPerRow();
    const height = calendar.getDayHeight() !== 0 && `${calendar.getDayHeight()}px`;
    // With 7 days per row each cell is 100 / 7 = 14.29% wide; `kind` ends the class name, as in
    // `vekMeOverlapCalendarDay`.
    const renderCells = (line: string | number, kind: string, style?: object) => {
      for (let column = 0; column < count; column++) {
        const id = control._provideId(line, column);
        output.element("div", { id, class: CLASS + kind, style: { width: `${100 / count}%`, ...style } });
      }
    };

    output.open("div", { root: control, class: CLASS, style: { width: control.getWidth() } });
    output
      .open("div", { class: `${CLASS}Calendar` })
      .renderControl(calendar)
      .close("div");
    output.open("div", { class: `${CLASS}OverlapIndicator` });
    renderCells("overlap", "Overlap");
    output.close("div");

    if (control._aRows) {
      output.open("div", { class: `${CLASS}Grid`, style: { width: "100%" } });
      for (const row of Object.keys(control._aRows).map(Number)) {
        output
          .open("div", { id: control._provideId("row", row), class: `${CLASS}Row`, style: { height } })
          .open("div", { id: control._provideId("row", row, "lbls"), class: `${CLASS}RowLabels` })
          .renderControl(control._getLabelForRow(row))
          .close("div");
        renderCells(row, "Day", { height });
        output.close("div");
      }
      output.close("div");
    }
    output.close("div");
  },
};

export default OverlapCalendarRenderer;
