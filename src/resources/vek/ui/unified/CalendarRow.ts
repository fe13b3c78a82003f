/*
 * Keeps the state of a row of appointments on a time axis and ties its layout, focus and now
 * marker together. The setters for start, interval count and interval type recalculate the extent,
 * which is held in UTC fields. Before a drawing the row works out its visible appointments and
 * headers and which bar holds the focus, and the renderer reads these results. Afterwards the bars
 * are stacked, the marker is placed and the focus is put back. An owner of many rows can call
 * handleResize and updateCurrentTimeVisualization itself.
 */
import type ResourceBundle from "vek.util.ResourceBundle";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type UniversalDate from "vek/ui/core/date/UniversalDate";
import type Element from "vek/ui/core/Element";
import DateFormat from "vek/ui/core/format/DateFormat";
import InvisibleText from "vek/ui/core/InvisibleText";
import LocaleData from "vek/ui/core/LocaleData";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type CalendarAppointment from "./CalendarAppointment";
import CalendarUtils from "./calendar/CalendarUtils";
import units, { type Unit } from "./calendar/units";
import appointmentFocus from "./calendarRow/appointmentFocus";
import rowInput from "./calendarRow/rowInput";
import rowTime from "./calendarRow/rowTime";
import stackAppointments from "./calendarRow/stackAppointments";
import visibleParts, { type VisibleAppointment, type VisibleHeader } from "./calendarRow/visibleParts";

type IntervalType = VekTypes["vek.ui.unified.CalendarIntervalType"];

interface CalendarRow extends Declared<typeof rowClass> {
  _bRTL: boolean;
  _oRb: ResourceBundle;
  _oFormatAria: DateFormat;
  /** The first and the last millisecond. */
  _oUTCStartDate: UniversalDate;
  _oUTCEndDate: UniversalDate;
  /** In milliseconds. */
  _iRowSize: number;
  /**
   * In minutes: the _iHoursMinDelta, _iDaysMinDelta or _iMonthsMinDelta that belongs to the
   * interval type.
   */
  _iMinDelta: number;
  _aVisibleAppointments: VisibleAppointment[];
  _aVisibleIntervalHeaders: VisibleHeader[];
  /** The number and the type of the intervals that were drawn last. */
  _sScale?: string;
  /** What its appointments took when they were stacked last. */
  _sAreaHeight?: string;
  /**
   * The id of the appointment or group that Tab reaches. It is renewed before a drawing, and
   * undefined when no bar is visible.
   */
  _sFocusedAppointmentId?: string;
  /** The next drawing ends with the focus in the row. */
  _bTakesFocus?: boolean;
  _sResizeListener?: string | null;
  _resizeProxy: () => void;
  onvekhome(event: ControlEvent): void;
  onvekend(event: ControlEvent): void;
}

/** The milliseconds after which the now marker has visibly moved; among months it hardly does. */
const NOW_PERIODS: Record<IntervalType, number | undefined> = { Hour: 60_000, Day: 1_800_000, Month: undefined };

const rowClass = defineClass("vek.ui.unified.CalendarRow").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: {
      startDate: { type: "object" as Holding<Date>, group: "Data" },
      intervals: { type: "int", group: "Appearance", defaultValue: 12 },
      intervalType: { type: "vek.ui.unified.CalendarIntervalType", group: "Appearance", defaultValue: "Hour" },
      showSubIntervals: { type: "boolean", group: "Appearance", defaultValue: false },
      showIntervalHeaders: { type: "boolean", group: "Appearance", defaultValue: true },
      /** Keeps the line for the headers while none is in sight. */
      showEmptyIntervalHeaders: { type: "boolean", group: "Appearance", defaultValue: true },
      /** Weekdays; without them the locale's weekend. */
      nonWorkingDays: { type: "int[]", group: "Misc", defaultValue: null },
      nonWorkingHours: { type: "int[]", group: "Misc", defaultValue: null },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      height: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      /** An owner of many rows turns these two off, and tells them all at once. */
      checkResize: { type: "boolean", group: "Behavior", defaultValue: true },
      updateCurrentTime: { type: "boolean", group: "Behavior", defaultValue: true },
      /** Appointments without a text are one line high; not on phones. */
      appointmentsReducedHeight: { type: "boolean", group: "Appearance", defaultValue: false },
      appointmentsVisualization: { type: "vek.ui.unified.CalendarAppointmentVisualization", group: "Appearance" },
    },
    aggregations: {
      appointments: { type: "vek.ui.unified.CalendarAppointment" },
      intervalHeaders: { type: "vek.ui.unified.CalendarAppointment" },
      groupAppointments: { type: "vek.ui.unified.CalendarAppointment", visibility: "hidden" },
    },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      legend: { type: "vek.ui.unified.CalendarLegend" },
    },
    events: {
      /** For a group, `appointments` holds its members. */
      select: {
        parameters: {
          appointment: { type: "vek.ui.unified.CalendarAppointment" },
          appointments: { type: "vek.ui.unified.CalendarAppointment[]" },
          multiSelect: { type: "boolean" },
        },
      },
      startDateChange: {},
      /** The type is "vekup", "vekdown", "vekhome" or "vekend". */
      leaveRow: { parameters: { type: { type: "string" } } },
      intervalSelect: {
        parameters: {
          startDate: { type: "object" as Holding<Date> },
          endDate: { type: "object" as Holding<Date> },
          subInterval: { type: "boolean" },
        },
      },
    },
  },
  {
    ...(rowInput as object),
    /** The minutes to which the start of an appointment is rounded down. */
    _iHoursMinDelta: 1,
    _iDaysMinDelta: 30,
    _iMonthsMinDelta: 720,

    // The arrow function gives ResizeHandler a callback bound to this row. setStartDate comes last
    // and calculates the first extent, so the UTC fields are filled from then on.
    init() {
      this._bRTL = Configuration.current.getRTL();
      this._aVisibleAppointments = [];
      this._aVisibleIntervalHeaders = [];
      this._resizeProxy = () => this.handleResize();
      this.onLocalizationChanged();
      this.setStartDate(new Date());
    },

    onLocalizationChanged(): void {
      this._oRb = vek.ui.getCore().getLibraryResourceBundle("vek.ui.unified");
      this._oFormatAria = DateFormat.getDateTimeInstance({ style: "long/short" });
      // Created once and then shared by all rows. The texts are set on every call, so that a
      // change of language reaches the shared elements too.
      CalendarRow._oStaticAppointmentText ??= new InvisibleText().toStatic();
      CalendarRow._oStaticTentativeText ??= new InvisibleText().toStatic();
      CalendarRow._oStaticAppointmentText.setText(this._oRb.getText("APPOINTMENT"));
      CalendarRow._oStaticTentativeText.setText(this._oRb.getText("APPOINTMENT_TENTATIVE"));
    },

    // A missing date means now. The extent must follow at once, because drawing uses the UTC
    // fields and does not derive them again from the property.
    setStartDate<This>(this: This, date?: Date | null): This {
      (this as CalendarRow)
        .setProperty("startDate", CalendarUtils.checkDate(date ?? new Date(), this))
        ._calculateExtent();
      return this;
    },

    setIntervals<This>(this: This, count?: number | null): This {
      (this as CalendarRow).setProperty("intervals", count)._calculateExtent();
      return this;
    },

    setIntervalType<This>(this: This, type?: IntervalType | null): This {
      (this as CalendarRow).setProperty("intervalType", type)._calculateExtent();
      return this;
    },

    // Derives the UTC fields from start, count and type, so a setter that changes one of these has
    // to call it. For 12 hours from 08:00:00.000, add gives 20:00:00.000, the end becomes
    // 19:59:59.999 and _iRowSize 43,199,999.
    _calculateExtent(): void {
      this._oUTCStartDate = this._getUnit().fromLocal(this.getStartDate());
      this._oUTCEndDate = this._getUnit().add(this._oUTCStartDate, this._getIntervals());
      // Minus one steps back from the start of the following interval to the last millisecond that
      // still belongs to the row.
      this._oUTCEndDate.setUTCMilliseconds(-1);
      this._iRowSize = this._oUTCEndDate.getTime() - this._oUTCStartDate.getTime();
      // The key is built from the type: Hour reads _iHoursMinDelta, which is 1, Day gets 30 and
      // Month 720. A new interval type would need a field named in the same way.
      this._iMinDelta = this[`_i${this.getIntervalType()}sMinDelta`];
    },

    _getUnit(): Unit {
      return units[this.getIntervalType()];
    },

    // Zero or a negative count is taken as 1, so that the extent covers at least one interval; the
    // property itself keeps what was set.
    _getIntervals(): number {
      return Math.max(this.getIntervals(), 1);
    },

    _getStartDate(): UniversalDate {
      return this._oUTCStartDate;
    },

    // An empty list is an answer of its own and leaves no weekday off; the locale is asked when
    // the property holds null.
    _getNonWorkingDays(): number[] {
      return this.getNonWorkingDays() ?? CalendarUtils.getWeekendDays(LocaleData.getInstance());
    },

    /** By start; those that still lack a date are left out. */
    _getAppointmentsSorted(): CalendarAppointment[] {
      // filter returns a new array, so sorting it does not touch the order of the aggregation.
      // Appointments with the same start keep their order.
      return this.getAppointments()
        .filter((appointment) => appointment.getStartDate() && appointment.getEndDate())
        .sort((first, second) => Number(first.getStartDate()) - Number(second.getStartDate()));
    },

    _getGroups(): CalendarAppointment[] {
      return this.getAggregation<CalendarAppointment[] | null>("groupAppointments") ?? [];
    },

    _getVisibleAppointments(): VisibleAppointment[] {
      return this._aVisibleAppointments;
    },

    _getVisibleIntervalHeaders(): VisibleHeader[] {
      return this._aVisibleIntervalHeaders;
    },

    // Depends on the visible headers, so during a drawing the answer is right only after
    // onBeforeRendering has collected them.
    _showsHeaderLine(): boolean {
      return (
        this.getShowIntervalHeaders() &&
        (this.getShowEmptyIntervalHeaders() || this._aVisibleIntervalHeaders.length > 0)
      );
    },

    _hasReducedHeight(): boolean {
      return this.getAppointmentsReducedHeight() && !Device.system.phone;
    },

    _getAppointmentReducedHeight(appointment: CalendarAppointment): boolean {
      return this._hasReducedHeight() && !appointment.getText();
    },

    // Has to run before the renderer, which reads the lists and the focused id that are set here.
    // The timer is stopped first, as the marker it moves is about to be replaced.
    onBeforeRendering() {
      this.lifetime.cancel("now");
      // The former elements are still in the page at this point, so it can be seen whether the
      // focus is among them. A request made earlier is kept by ||=.
      this._bTakesFocus ||= this.getDomRef()?.contains(document.activeElement);
      // Going from "12 Hour" to "24 Hour" changes this text and empties the list; a new start date
      // alone does not.
      const scale = `${this._getIntervals()} ${this.getIntervalType()}`;
      // What had to make room for others there may have room of its own here.
      if (scale !== this._sScale) this._aVisibleAppointments = [];
      this._sScale = scale;
      this._aVisibleAppointments = visibleParts.appointments(this);
      this._aVisibleIntervalHeaders = visibleParts.headers(this);
      // The former focus stays while barOf finds a bar for it, otherwise the first visible
      // appointment takes over. With none visible the id becomes undefined, and the renderer makes
      // the row itself reachable by Tab.
      const bar =
        appointmentFocus.barOf(this, this._sFocusedAppointmentId) ?? this._aVisibleAppointments[0]?.appointment;
      this._sFocusedAppointmentId = bar?.getId();
    },

    onAfterRendering() {
      this.handleResize().updateCurrentTimeVisualization();
      // ??= keeps the one registration over repeated drawings instead of adding a listener each
      // time.
      if (this.getCheckResize()) this._sResizeListener ??= ResizeHandler.register(this, this._resizeProxy);
      // The focus returns once the new bars are stacked. Clearing the flag afterwards keeps a
      // later drawing from taking the focus while the user is elsewhere.
      if (this._bTakesFocus) this.applyFocusInfo();
      this._bTakesFocus = false;
    },

    handleResize(): CalendarRow {
      stackAppointments(this);
      return this;
    },

    // Cancelling first leaves at most one timer running, whether the call comes from a drawing, an
    // owner or the timer itself. Without a drawn marker no new one is started.
    updateCurrentTimeVisualization(): CalendarRow {
      this.lifetime.cancel("now");
      const marker = this.getDomRef("Now");
      if (!marker) return this;
      const now = rowTime.encode(new Date());
      const isInRow = now >= this._oUTCStartDate && now <= this._oUTCEndDate;
      // Outside the row's extent the marker is hidden and the method ends before a timer is
      // started.
      marker.style.display = isInRow ? "" : "none";
      if (!isInRow) return this;
      marker.style[this._bRTL ? "right" : "left"] = `${rowTime.leading(this, now)}%`;
      const period = NOW_PERIODS[this.getIntervalType()];
      // Month has no period, so there the marker moves with a drawing or a direct call alone. For
      // the other types the timer calls this method again, which sets up the next run.
      if (period && this.getUpdateCurrentTime()) {
        this.lifetime.start("now", period, () => this.updateCurrentTimeVisualization());
      }
      return this;
    },

    /** An appointment or a group. */
    getFocusedAppointment(): CalendarAppointment | undefined {
      // Groups are searched as well, since the focused id can belong to one; the result is
      // undefined when the id matches nothing.
      return [...this._getGroups(), ...this.getAppointments()].find(
        (one) => one.getId() === this._sFocusedAppointmentId,
      );
    },

    /** Moves the row if the appointment is out of sight. */
    focusAppointment(appointment: CalendarAppointment): CalendarRow {
      appointmentFocus.moveTo(this, appointment);
      return this;
    },

    focusNearestAppointment(date: Date): CalendarRow {
      // When no nearest appointment is found, the focus stays where it is.
      const nearest = appointmentFocus.nearest(this, CalendarUtils.checkDate(date, this));
      return nearest ? this.focusAppointment(nearest) : this;
    },

    // Falls back to the root of the row when no appointment has the focus or the focused one is
    // not drawn.
    getFocusDomRef(): HTMLElement | null {
      return this.getFocusedAppointment()?.getDomRef() ?? this.getDomRef();
    },

    applyFocusInfo<This extends Element>(this: This, _info?: object): This {
      // Without preventScroll, putting the focus back after a drawing could scroll the page.
      this.getFocusDomRef()?.focus({ preventScroll: true });
      return this;
    },
  },
);

/** The appointments of one person or thing, as bars over hours, days or months. */
const CalendarRow = Object.assign(rowClass, {
  NOW_PERIODS,
  /** Hidden texts that all rows share. */
  _oStaticAppointmentText: undefined as InvisibleText | undefined,
  _oStaticTentativeText: undefined as InvisibleText | undefined,
});

declare global {
  interface VekTypes {
    "vek.ui.unified.CalendarRow": CalendarRow;
  }
}

export default CalendarRow;
