/*
 * Draws a row of days with the help of the month renderer: an optional line of month names, an
 * optional line of weekday names, then one cell per day. The weekday names appear either in their
 * own line or inside the cells. DatesRow also calls the month line method by itself, to refill the
 * existing element in place.
 */
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import type LocaleData from "vek/ui/core/LocaleData";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import cellMarkup from "./cellMarkup";
import type DatesRow from "./DatesRow";
import MonthRenderer from "./MonthRenderer";
import units from "./units";

/**
 * Seven days give 100 / 7, about 14.29 percent; names and cells share this width so that the
 * columns line up.
 */
const widthOf = (row: DatesRow) => `${100 / row.getDays()}%`;

const DatesRowRenderer = Renderer.extend(MonthRenderer, {
  getStartDate: (row: DatesRow): UniversalDate => row._getStartDate(),

  getClass: (row: DatesRow): string =>
    `vekUiCalDatesRow vekUiCalRow${row.getShowDayNamesLine() ? "" : " vekUiCalNoNameLine"}`,

  renderHeader(output: RenderManager, row: DatesRow, start: UniversalDate): void {
    const localeData = row._getLocaleData();
    if (row._getShowHeader()) {
      output.open("div", { id: `${row.getId()}-Head`, class: "vekUiCalRowHead" });
      this.renderHeaderLine(output, row, localeData, start);
      output.close("div");
    }
    if (!row.getShowDayNamesLine()) return;
    output.open("div", { id: `${row.getId()}-Names`, style: { display: "inline" }, role: "row" });
    this.renderDayNames(output, row, localeData, start.getUTCDay(), row.getDays(), false, widthOf(row));
    output.close("div");
  },

  renderHeaderLine(output: RenderManager, row: DatesRow, localeData: LocaleData, _start: UniversalDate): void {
    const names = localeData.getMonthsStandAlone("wide", row.getPrimaryCalendarType());
    // getUTCMonth counts from 0, so it indexes the names directly.
    cellMarkup.renderRuns(output, row, units.Month, (date) => names[date.getUTCMonth()]);
  },

  renderDays(output: RenderManager, row: DatesRow, start: UniversalDate = row._getFocusedDate()): void {
    const helper = this.getDayHelper(row, start);
    const showsNames = !row.getShowDayNamesLine();
    // Without the names line the helper needs both sets of names before the first cell is drawn.
    if (showsNames) {
      helper.aWeekDays = row._getShortDayNames();
      helper.aWeekDaysWide = helper.oLocaleData.getDaysStandAlone("wide");
    }
    for (const [column, day] of units.Day.series(start, row.getDays()).entries()) {
      this.renderDay(output, row, day, helper, false, false, column, widthOf(row), showsNames);
    }
  },
});

export default DatesRowRenderer;
