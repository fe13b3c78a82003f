/*
 * Writes a month as a grid: the root, a header with the month's name and the weekday names, then
 * rows of seven day cells. render passes the start date down to renderMonth, which draws the
 * header first and then the days. The values that stay the same for a whole drawing are gathered
 * once in a DayHelper, which renderDays hands to renderDay for each cell. Header and cells are
 * tied together by ids built from the month's id, so both sides have to build them alike. The
 * steps call each other through `this`, so an object that takes over these methods can replace
 * single ones.
 */
import type { CalendarName } from "vek/ui/core/date/calendars";
import UniversalDate from "vek/ui/core/date/UniversalDate";
import type DateFormat from "vek/ui/core/format/DateFormat";
import type LocaleData from "vek/ui/core/LocaleData";
import type RenderManager from "vek/ui/core/RenderManager";
import type CalendarLegendItem from "../CalendarLegendItem";
import getText from "../getText";
import CalendarUtils from "./CalendarUtils";
import cellMarkup from "./cellMarkup";
import legendItemsOf from "./legendItemsOf";
import type Month from "./Month";
import units from "./units";

/** What is the same for all days of one drawing. */
export interface DayHelper {
  sLocale: string;
  oLocaleData: LocaleData;
  /**
   * Month and year of the date being drawn, not of today; days of another month are recognised by
   * comparing with iMonth.
   */
  iMonth: number;
  iYear: number;
  iFirstDayOfWeek: number;
  iWeekendStart: number;
  iWeekendEnd: number;
  aNonWorkingDays?: number[];
  sToday: string;
  /**
   * Compared with a day by its time value, so it has to be cut to the start of the day in the same
   * way as the days are.
   */
  oToday: UniversalDate;
  sId: string;
  oFormatLong: DateFormat;
  sSecondaryCalendarType?: CalendarName;
  aTypes: CalendarLegendItem[];
  /** Where the names stand in the cells. */
  aWeekDays?: string[];
  aWeekDaysWide?: string[];
}

/**
 * Asked in three places that must agree: the root's class, the hidden column header for the week,
 * and the number in front of each row.
 */
const hasWeekNumbers = (month: Month) => month.getPrimaryCalendarType() !== "Islamic";

const MonthRenderer = {
  render(output: RenderManager, month: Month): void {
    const hasSecondary = Boolean(month._getSecondaryCalendarType());
    cellMarkup.openRoot(output, month, [this.getClass(month), hasSecondary && "vekUiCalMonthSecType"]);
    this.renderMonth(output, month, this.getStartDate(month));
    output.close("div");
  },

  // The same date serves the month's name in the header, the choice of the weeks and the marking
  // of days outside the month.
  getStartDate: (month: Month): UniversalDate => month._getDate(),

  getClass: (month: Month): string => `vekUiCalMonthView${hasWeekNumbers(month) ? "" : " vekUiCalNoWeekNum"}`,

  renderMonth(output: RenderManager, month: Month, date: UniversalDate): void {
    this.renderHeader(output, month, date);
    const isOneRow = month._iColumns === 1;
    output.open("div", { id: `${month.getId()}-days`, class: "vekUiCalItems", role: isOneRow && "row" });
    this.renderDays(output, month, date);
    output.close("div");
  },

  renderHeader(output: RenderManager, month: Month, date: UniversalDate): void {
    const localeData = month._getLocaleData();
    this.renderHeaderLine(output, month, localeData, date);
    output.open("div", { role: "row" });
    // Cells and week numbers name this element in their describedby, so it is written under the
    // same condition as the numbers.
    if (hasWeekNumbers(month)) {
      const week = { id: `${month.getId()}-CW`, class: "vekUiInvisibleText", aria: { role: "columnheader" } };
      output.element("div", week, getText("CALENDAR_WEEK"));
    }
    // Ids by weekday here match the column of -1 that renderDays passes on; change one and the
    // cells refer to headers that do not exist.
    this.renderDayNames(output, month, localeData, month._getFirstDayOfWeek(), 7, true);
    output.close("div");
  },

  renderHeaderLine(output: RenderManager, month: Month, localeData: LocaleData, date: UniversalDate): void {
    // openRoot adds the id ending in -Head to the grid's labels under this same condition.
    if (!month._getShowHeader()) return;
    // The list belongs to the primary calendar, so the date has to be in that calendar too for its
    // month to be the right index.
    const name = localeData.getMonthsStandAlone("wide", month.getPrimaryCalendarType())[date.getUTCMonth()];
    output.element("div", { id: `${month.getId()}-Head`, class: "vekUiCalHeadText" }, name);
  },

  renderDayNames(
    output: RenderManager,
    month: Month,
    localeData: LocaleData,
    firstWeekday: number,
    count: number,
    idsByWeekday: boolean,
    width?: string,
  ): void {
    const names = month._getShortDayNames();
    const wideNames = localeData.getDaysStandAlone("wide");
    for (let column = 0; column < count; column++) {
      // Wraps around the week: with Monday (1) as the first weekday, column 6 gives (1 + 6) % 7 =
      // 0, Sunday. Where more than seven columns are drawn, weekday ids would repeat, which is
      // what ids by column avoid.
      const weekday = (firstWeekday + column) % 7;
      const attributes = {
        id: `${month.getId()}-WH${idsByWeekday ? weekday : column}`,
        class: ["vekUiCalWH", column === 0 && "vekUiCalFirstWDay"],
        style: { width },
        aria: { role: "columnheader", label: wideNames[weekday] },
      };
      output.element("div", attributes, names[weekday]);
    }
  },

  renderDays(output: RenderManager, month: Month, date: UniversalDate = month._getFocusedDate()): void {
    // An invalid date would give NaN for month and year and spoil each comparison below, so it
    // stops the drawing here.
    if (Number.isNaN(date.getTime())) throw new Error(`Date is invalid ${month}`);
    const helper = this.getDayHelper(month, date);
    for (const [index, day] of month._getWeeksOf(date).entries()) {
      // A row opens before days 0, 7, 14 and closes after 6, 13, 20. The number of days has to be
      // a multiple of seven, or the last row stays open and the closing tags that follow no longer
      // match.
      if (index % 7 === 0) output.open("div", { role: "row" });
      this.renderDay(output, month, day, helper, true, hasWeekNumbers(month), -1, undefined, false);
      if (index % 7 === 6) output.close("div");
    }
  },

  getDayHelper(month: Month, date: UniversalDate): DayHelper {
    const localeData = month._getLocaleData();
    return {
      sLocale: month._getLocale(),
      oLocaleData: localeData,
      iMonth: date.getUTCMonth(),
      iYear: date.getUTCFullYear(),
      iFirstDayOfWeek: month._getFirstDayOfWeek(),
      iWeekendStart: localeData.getWeekendStart(),
      iWeekendEnd: localeData.getWeekendEnd(),
      aNonWorkingDays: month._getNonWorkingDays(),
      sToday: localeData.getRelativeDay(0),
      oToday: month._fromLocal(new Date()),
      sId: month.getId(),
      oFormatLong: month._getFormatLong(),
      sSecondaryCalendarType: month._getSecondaryCalendarType(),
      aTypes: legendItemsOf(month),
    };
  },

  /** @param column -1 where the weekday says which name stands above the day. */
  renderDay(
    output: RenderManager,
    month: Month,
    day: UniversalDate,
    helper: DayHelper,
    marksOtherMonths: boolean,
    showsWeekNumber: boolean,
    column: number,
    width: string | undefined,
    showsDayName: boolean,
  ): void {
    const { sId: id, sSecondaryCalendarType: secondaryType } = helper;
    const weekday = day.getUTCDay();
    const key = month._oFormatYyyymmdd.format(day, true);
    // Worked out for each day, not just the first of a row, because each cell's describedby names
    // the number of its week.
    const week = showsWeekNumber && weekOfRow(day, helper);
    const startsWeek = weekday === helper.iFirstDayOfWeek;
    const isOtherMonth = marksOtherMonths && day.getUTCMonth() !== helper.iMonth;
    const isToday = day.getTime() === helper.oToday.getTime();
    // An empty list of non-working days is respected and marks no day; the locale's weekend steps
    // in just for null or undefined.
    const isWeekend = (helper.aNonWorkingDays ?? CalendarUtils.getWeekendDays(helper.oLocaleData)).includes(weekday);
    const cell = cellMarkup.describe(month, day, helper.aTypes);
    const dayName = showsDayName && helper.aWeekDays?.[weekday];
    // The same day counted in the secondary calendar; without such a calendar the value is falsy
    // and both its text and its part of the label drop out.
    const secondaryDay = secondaryType && UniversalDate.getInstance(day, secondaryType).getUTCDate();
    // Parts that are false or undefined are filtered out before joining. The last part repeats
    // what is visible: day 15 with the name "Fri" and the secondary day 3 gives "– 15 Fri 3".
    const label = [
      isToday && helper.sToday,
      showsDayName && helper.aWeekDaysWide?.[weekday],
      helper.oFormatLong.format(day, true) + cell.labelEnd,
      month._oFormatSecondaryLong?.format(day, true),
      // Those who speak to their device say what they see.
      (dayName || secondaryDay) && `– ${[day.getUTCDate(), dayName, secondaryDay].filter(Boolean).join(" ")}`,
    ];
    // Cells that show their own day name need no reference to a column header, as the name is
    // already in their label.
    const describedBy = [
      week && `${id}-CW ${id}-WNum-${week}`,
      !showsDayName && `${id}-WH${column < 0 ? weekday : column}`,
      ...cell.describedBy,
    ];
    // The number is written once per week, before the cell of the locale's first weekday, and so
    // becomes a sibling of the day cells in the row.
    if (week && startsWeek) {
      const aria = { role: "rowheader", describedby: `${id}-CW` };
      output.element("span", { id: `${id}-WNum-${week}`, class: "vekUiCalWeekNum", aria }, week);
    }
    output.open("div", {
      id: `${id}-${key}`,
      tabindex: -1,
      "data-vek-day": key,
      class: [
        `vekUiCalItem vekUiCalWDay${weekday}`,
        startsWeek && "vekUiCalFirstWDay",
        isOtherMonth && "vekUiCalItemOtherMonth",
        isToday && "vekUiCalItemNow",
        cell.classes,
        isWeekend && "vekUiCalItemWeekEnd",
      ],
      style: { width },
      title: cell.tooltip,
      aria: {
        role: "gridcell",
        selected: cell.selected,
        disabled: isOtherMonth || cell.disabled || undefined,
        label: label.filter(Boolean).join(" "),
        describedby: describedBy.filter(Boolean).join(" "),
      },
    });
    output.element("span", { class: "vekUiCalItemText" }, day.getUTCDate());
    if (dayName) output.write(" ").element("span", { class: "vekUiCalDayName" }, dayName);
    if (secondaryDay) output.write(" ").element("span", { class: "vekUiCalItemSecText" }, secondaryDay);
    output.close("div");
  },
};

/** A row that starts on another day than the locale's weeks has the number of the week in which most of it lies. */
function weekOfRow(day: UniversalDate, helper: DayHelper): number {
  // Moves to the fourth day of the locale's week that contains the day. With weeks from Monday, a
  // Sunday is 6 days in, so 3 - 6 = -3 leads to Thursday; a Monday is 0 days in and goes 3 forward
  // to the same Thursday. All seven days thus get one number.
  const middle = units.Day.add(day, 3 - ((day.getUTCDay() - helper.iFirstDayOfWeek + 7) % 7));
  return CalendarUtils.calculateWeekNumber(middle, helper.iYear, helper.sLocale, helper.oLocaleData);
}

export default MonthRenderer;
