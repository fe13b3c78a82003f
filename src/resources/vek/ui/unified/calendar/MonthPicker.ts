/*
 * Offers the months of a year in pages of one to twelve cells. The first month shown follows from
 * the selected one until _iStartMonth pins the page, which happens on choosing a cell or turning a
 * page; setMonth lets go of it again. Each rendering tries the long names first and switches the
 * whole page to short ones if a cell overflows.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LocaleData from "vek/ui/core/LocaleData";
import Picker, { type PickerCell } from "./Picker";

interface MonthPicker extends Declared<typeof MonthPicker> {
  /** Set once the user has left the page of the current month. */
  _iStartMonth?: number;
  _bLongMonth: boolean;
}

/** The months of a year, all at once or page by page. */
const MonthPicker = defineClass("vek.ui.unified.calendar.MonthPicker").extends(
  Picker,
  {
    library: "vek.ui.unified",
    properties: {
      /** Counted from 0. */
      month: { type: "int", group: "Data", defaultValue: 0 },
      months: { type: "int", group: "Appearance", defaultValue: 12 },
      /** 0 puts all in one row. */
      columns: { type: "int", group: "Appearance", defaultValue: 3 },
    },
  },
  {
    _iMinMonth: 0 as number,
    _iMaxMonth: 11 as number,

    setMonth<This>(this: This, month?: number | null): This {
      const picker = (this as MonthPicker).setProperty("month", month, true);
      picker._iStartMonth = undefined;
      // With 4 months a page, month 7 starts the page at 7 - 3 = 4, so the focus index is 3.
      picker._refreshPage(picker.getMonth() - picker.getStartMonth());
      return this;
    },

    /** Disables the months outside these two. */
    setMinMax(min: number, max: number): MonthPicker {
      this._iMinMonth = Math.max(min, 0);
      this._iMaxMonth = Math.min(max, 11);
      this._refreshPage();
      return this;
    },

    getStartMonth(): number {
      const count = this._getCount();
      // The last page is pulled back to stay full: with 5 months a page, month 11 gives 11 - 1 =
      // 10, cut to 12 - 5 = 7, so months 7 to 11 show.
      return Math.max(0, Math.min(this._iStartMonth ?? this.getMonth() - (this.getMonth() % count), 12 - count));
    },

    _getCount(): number {
      return Math.max(1, Math.min(this.getMonths(), 12));
    },

    _getCells(): PickerCell[] {
      const type = this.getPrimaryCalendarType();
      const wideNames = LocaleData.getInstance().getMonthsStandAlone("wide", type);
      const names = this._bLongMonth ? wideNames : LocaleData.getInstance().getMonthsStandAlone("abbreviated", type);
      return Array.from({ length: this._getCount() }, (_, index) => {
        const month = this.getStartMonth() + index;
        return {
          idSuffix: `m${month}`,
          text: names[month],
          selected: month === this.getMonth(),
          disabled: month < this._iMinMonth || month > this._iMaxMonth,
          attributes: { title: wideNames[month] },
        };
      });
    },

    onBeforeRendering() {
      this._bLongMonth = true;
    },

    onAfterRendering() {
      Picker.prototype.onAfterRendering.call(this);
      this._refreshPage();
    },

    /** Falls back to short names where a long one doesn't fit. */
    _refreshPage(focusIndex?: number): void {
      Picker.prototype._refreshPage.call(this, focusIndex);
      const overflows = (cell: HTMLElement) => cell.scrollWidth > cell.clientWidth;
      // Measures the drawn cells, so the page has to be filled first. Once short, the names stay
      // so until the next rendering.
      if (!this._bLongMonth || !this._oItemNavigation.getItemDomRefs().some(overflows)) return;
      this._bLongMonth = false;
      Picker.prototype._refreshPage.call(this);
    },

    _choose(index: number): void {
      // Pinned before the month changes. In a page of months 7 to 11, choosing 7 would otherwise
      // move the start to 7 - 2 = 5 and shift the cells.
      this._iStartMonth = this.getStartMonth();
      this.setProperty("month", this._iStartMonth + index, true);
    },

    _hasPage(direction: number): boolean {
      const first = this.getStartMonth();
      // Going forward, the first month of the next page has to lie within the maximum.
      return direction < 0 ? first > this._iMinMonth : first + this._getCount() <= this._iMaxMonth;
    },

    _turnPage(direction: number, focusIndex: number): boolean {
      if (!this._hasPage(direction)) return false;
      this._iStartMonth = this.getStartMonth() + direction * this._getCount();
      // Allows for a page that is pulled back: from 5 with 5 months a page, the start becomes 10
      // but shows as 7, so cell 0 turns into 10 + 0 - 7 = 3, which is month 10.
      this._refreshPage(this._iStartMonth + focusIndex - this.getStartMonth());
      return true;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.calendar.MonthPicker": MonthPicker;
  }
}

export default MonthPicker;
