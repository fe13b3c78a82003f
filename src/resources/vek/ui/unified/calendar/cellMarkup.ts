/*
 * Provides the parts of the markup that date grids share: the root with its hidden texts, the
 * state of a cell, and the headings above a row. openRoot comes first and leaves the root open for
 * the renderer to close. describe writes nothing; it turns selection, special dates and limits
 * into classes, texts and references that the renderer puts on its cell. Those references point to
 * texts written by openRoot, so the two must treat interval selection alike.
 */
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarLegendItem from "../CalendarLegendItem";
import getText from "../getText";
import type DateCells from "./DateCells";
import dateSelection from "./dateSelection";
import type { Unit } from "./units";

const { State } = dateSelection;

/** What the renderers of all date grids write alike. */
const cellMarkup = {
  /** Opens the root, and writes the hidden texts that it and its cells refer to. */
  openRoot(output: RenderManager, grid: DateCells, classes: (string | false)[]): void {
    const id = grid.getId();
    // The heading is named just when it is shown, as the renderers write an element with this id
    // under the same condition.
    const labels = grid._getShowHeader() ? `${id}-Descr ${id}-Head` : `${id}-Descr`;
    output.open("div", {
      root: grid,
      class: classes,
      title: grid.getTooltip_AsString(),
      style: { width: grid.getWidth() },
      aria: {
        role: "grid",
        readonly: true,
        multiselectable: !grid.getSingleSelection() || grid.getIntervalSelection(),
        labelledby: { value: labels, append: true },
      },
    });
    const hidden = (suffix: string, key: string) =>
      output.element("span", { id: `${id}-${suffix}`, style: { display: "none" } }, getText(key));
    hidden("Descr", "CALENDAR_DIALOG");
    // The start and end texts are needed for intervals alone; describe refers to them under the
    // same condition.
    if (!grid.getIntervalSelection()) return;
    hidden("Start", "CALENDAR_START_DATE");
    hidden("End", "CALENDAR_END_DATE");
  },

  /** How the selection, the special dates and the limits show in a cell. */
  describe(grid: DateCells, date: UniversalDate, legendItems: CalendarLegendItem[]) {
    const state = grid._checkDateSelected(date);
    // An interval that begins and ends on the same date counts as both, so its cell gets both
    // classes and both references.
    const isStart = state === State.Start || state === State.StartAndEnd;
    const isEnd = state === State.End || state === State.StartAndEnd;
    const found = grid._getDateType(date);
    // A special date of type "None" is treated like no special date, which also drops its tooltip.
    const special = found?.type === "None" ? undefined : found;
    // The legend's text for this type goes to the end of the cell's label; without a matching item
    // the label stays as it is.
    const meaning = special && legendItems.find((item) => item.getType() === special.type)?.getText();
    const disabled = !grid._checkDateEnabled(date);
    const ends = grid.getIntervalSelection() ? [isStart && "Start", isEnd && "End"].filter(Boolean) : [];
    return {
      classes: [
        state !== State.None && "vekUiCalItemSel",
        isStart && "vekUiCalItemSelStart",
        isEnd && "vekUiCalItemSelEnd",
        state === State.Between && "vekUiCalItemSelBetween",
        special && `vekUiCalItem${special.type}`,
        disabled && "vekUiCalItemDsbl",
      ],
      selected: state !== State.None,
      disabled,
      tooltip: special?.tooltip,
      labelEnd: meaning ? `; ${meaning}` : "",
      describedBy: ends.map((end) => `${grid.getId()}-${end}`),
    };
  },

  /** Above a row of cells, one name for each run of cells in the same larger unit. */
  renderRuns(output: RenderManager, row: DateCells, unit: Unit, nameOf: (date: UniversalDate) => string): void {
    const dates = row._getShownDates();
    const runs: UniversalDate[][] = [];
    for (const date of dates) {
      // The distance from the first date numbers the runs: twelve months from November give run 0
      // with 2 cells and run 1 with 10, about 16.7% and 83.3% wide. The dates must ascend and skip
      // no larger unit, since a gap would leave a hole whose length cannot be read below.
      const index = unit.between(dates[0], date);
      runs[index] = [...(runs[index] ?? []), date];
    }
    for (const [index, run] of runs.entries()) {
      const style = { width: `${(100 / dates.length) * run.length}%` };
      output.element("div", { id: `${row.getId()}-Head${index}`, class: "vekUiCalHeadText", style }, nameOf(run[0]));
    }
  },
};

export default cellMarkup;
