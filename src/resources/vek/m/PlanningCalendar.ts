import "./library";
import type ResourceBundle from "vek.util.ResourceBundle";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import ResizeHandler, { type ResizeEvent } from "vek/ui/core/ResizeHandler";
import Device from "vek/ui/Device";
import type CalendarDateInterval from "vek/ui/unified/CalendarDateInterval";
import type CalendarLegend from "vek/ui/unified/CalendarLegend";
import type CalendarMonthInterval from "vek/ui/unified/CalendarMonthInterval";
import type CalendarTimeInterval from "vek/ui/unified/CalendarTimeInterval";
import type { ControlEvent } from "vek.util.events";
import type Button from "./Button";
import type CheckBox from "./CheckBox";
import OverflowToolbar from "./OverflowToolbar";
import type PlanningCalendarRow from "./PlanningCalendarRow";
import PlanningCalendarView from "./PlanningCalendarView";
import buildFrame from "./planning/buildFrame";
import type PlanningHeader from "./planning/PlanningHeader";
import PlanningViews from "./planning/PlanningViews";
import planningDates from "./planning/planningDates";
import planningRows from "./planning/planningRows";
import planningSelection from "./planning/planningSelection";
import SteadyPeople from "./planning/SteadyPeople";
import type Select from "./Select";
import type Table from "./Table";
import type Toolbar from "./Toolbar";

interface PlanningCalendar extends Declared<typeof PlanningCalendar> {
  _oRB: ResourceBundle;
  _oIntervalTypeSelect: Select;
  _oTodayButton: Button;
  _oHeaderToolbar: Toolbar;
  _oCalendarHeader: PlanningHeader;
  _oInfoToolbar: Toolbar;
  _oViews: PlanningViews;
  _oPeople: SteadyPeople;
  readonly _oTimeInterval?: CalendarTimeInterval;
  readonly _oDateInterval?: CalendarDateInterval;
  readonly _oMonthInterval?: CalendarMonthInterval;
  _oSelectAllCheckBox?: CheckBox;
  _oToolbar?: OverflowToolbar;
  readonly _aViews?: PlanningCalendarView[];
  _iBreakPointTablet: number;
  _iBreakPointDesktop: number;
  /** Of the control and of the screen: 0 is small, 1 medium, 2 large. */
  _iSize: number;
  _iSizeScreen: number;
  _sResizeListener?: string | null;
  _resizeProxy: (event: ResizeEvent) => void;
  /** The view has to be looked up before the next drawing. */
  _bCheckView: boolean;
  _bNoStartDateChange?: boolean;
}

/** The appointments of several people or things, row by row over the same span of time. */
const PlanningCalendar = defineClass("vek.m.PlanningCalendar").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      startDate: { type: "object" as Holding<Date>, group: "Data" },
      /** The built-in views have the keys "Hour", "Day" and "Month". */
      viewKey: { type: "string", group: "Appearance", defaultValue: "Hour" },
      /** Whether only one row can be selected. */
      singleSelection: { type: "boolean", group: "Behavior", defaultValue: true },
      showRowHeaders: { type: "boolean", group: "Appearance", defaultValue: true },
      showIntervalHeaders: { type: "boolean", group: "Appearance", defaultValue: true },
      showEmptyIntervalHeaders: { type: "boolean", group: "Appearance", defaultValue: true },
      appointmentsReducedHeight: { type: "boolean", group: "Appearance", defaultValue: false },
      appointmentsVisualization: { type: "vek.ui.unified.CalendarAppointmentVisualization", group: "Appearance" },
      minDate: { type: "object" as Holding<Date | null>, group: "Misc", defaultValue: null },
      maxDate: { type: "object" as Holding<Date | null>, group: "Misc", defaultValue: null },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      height: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    },
    aggregations: {
      rows: { type: "vek.m.PlanningCalendarRow" },
      /** Without any there are views of hours, days and months. */
      views: { type: "vek.m.PlanningCalendarView" },
      specialDates: { type: "vek.ui.unified.DateTypeRange" },
      toolbarContent: { singularName: "toolbarContent" },
      table: { type: "vek.m.Table", multiple: false, visibility: "hidden" },
    },
    associations: { legend: { type: "vek.ui.unified.CalendarLegend" } },
    events: {
      appointmentSelect: {
        parameters: {
          appointment: { type: "vek.ui.unified.CalendarAppointment" },
          appointments: { type: "vek.ui.unified.CalendarAppointment[]" },
          multiSelect: { type: "boolean" },
        },
      },
      /** Without a row, the interval was chosen in the header. */
      intervalSelect: {
        parameters: {
          startDate: { type: "object" as Holding<Date> },
          endDate: { type: "object" as Holding<Date> },
          subInterval: { type: "boolean" },
          row: { type: "vek.m.PlanningCalendarRow" },
        },
      },
      rowSelectionChange: { parameters: { rows: { type: "vek.m.PlanningCalendarRow[]" } } },
      startDateChange: {},
      viewChange: {},
    },
  },
  {
    aLimitSettings: ["minDate", "maxDate"] as readonly string[],

    init() {
      const { _predefinedRangeSets, RANGESETS } = Device.media;
      [this._iBreakPointTablet, this._iBreakPointDesktop] =
        _predefinedRangeSets[RANGESETS.VEK_STANDARD_EXTENDED].points;
      this._iSize = this._iSizeScreen = Math.min(Device.system.phone ? 0 : Device.system.tablet ? 1 : 2, screenSize());
      this._oRB = vek.ui.getCore().getLibraryResourceBundle("vek.m");
      this._bCheckView = true;
      this._oViews = new PlanningViews(this);
      this._oPeople = new SteadyPeople(this);
      this._resizeProxy = ({ size }) => {
        this._fitWidth(size.width);
        for (const row of this.getRows()) row.getCalendarRow().handleResize();
      };
      this.setAggregation("table", buildFrame(this), true).setStartDate(new Date());
    },

    _getTable(): Table {
      return this.getAggregation<Table>("table");
    },

    setStartDate<This>(this: This, date?: Date | null): This {
      planningDates.setStart(this as PlanningCalendar, date);
      return this;
    },

    setMinDate<This>(this: This, date?: Date | null): This {
      planningDates.setMin(this as PlanningCalendar, date);
      return this;
    },

    setMaxDate<This>(this: This, date?: Date | null): This {
      planningDates.setMax(this as PlanningCalendar, date);
      return this;
    },

    /** The user has moved the header or a row. */
    _followStartDate(date: Date): void {
      if (this._bNoStartDateChange) return;
      planningDates.follow(this, new Date(date));
      this.fireStartDateChange();
    },

    /** The view may be added later, until the calendar is drawn. */
    setViewKey<This>(this: This, key?: string | null): This {
      const planning = (this as PlanningCalendar).setProperty("viewKey", key, true);
      planning._oIntervalTypeSelect.setSelectedKey(planning.getViewKey());
      planning._showView();
      if (planning._bCheckView) planning.invalidate();
      return this;
    },

    _showView(): void {
      const view = this._oViews.getCurrent();
      this._bCheckView = !view;
      if (!view) return;
      this._oViews.show(view);
      planningSelection.update(this);
      planningDates.watchNow(this);
    },

    setShowIntervalHeaders: rowSetter<boolean>("showIntervalHeaders"),
    setShowEmptyIntervalHeaders: rowSetter<boolean>("showEmptyIntervalHeaders"),
    setAppointmentsReducedHeight: rowSetter<boolean>("appointmentsReducedHeight"),
    setAppointmentsVisualization: rowSetter<string>("appointmentsVisualization"),

    setLegend<This>(this: This, legend?: CalendarLegend | string | null): This {
      const planning = (this as PlanningCalendar).setAssociation("legend", legend, true);
      for (const row of planning.getRows()) planningRows.passSettings(planning, row);
      for (const calendar of planning._oViews.getCalendars()) calendar.setLegend(legend);
      return this;
    },

    setShowRowHeaders<This>(this: This, show?: boolean | null): This {
      const planning = (this as PlanningCalendar).setProperty("showRowHeaders", show, true);
      const isShown = planning.getShowRowHeaders();
      const [headers, strips] = planning._getTable().getColumns();
      headers.setVisible(isShown);
      // Without a name above it, a row needs no second line on small screens.
      strips.setMinScreenWidth(isShown ? "Desktop" : "");
      planning.getDomRef()?.classList.toggle("vekMPlanCalNoHead", !isShown);
      planningSelection.update(planning);
      return this;
    },

    setSingleSelection<This>(this: This, single?: boolean | null): This {
      const planning = (this as PlanningCalendar).setProperty("singleSelection", single);
      if (planning.getSingleSelection()) for (const row of planning.getSelectedRows().slice(1)) row.setSelected(false);
      planningSelection.update(planning);
      return this;
    },

    getSelectedRows(): PlanningCalendarRow[] {
      return this.getRows().filter((row) => row.getSelected());
    },

    /** Where only one row can be selected, all can only be deselected. */
    selectAllRows(selected: boolean): PlanningCalendar {
      if (!selected || !this.getSingleSelection()) for (const row of this.getRows()) row.setSelected(selected);
      return this;
    },

    addRow<This>(this: This, row?: PlanningCalendarRow | null): This {
      (this as PlanningCalendar)._oPeople.hold();
      planningRows.adopt((this as PlanningCalendar).addAggregation("rows", row, true), row);
      return this;
    },

    insertRow<This>(this: This, row?: PlanningCalendarRow | null, index?: number): This {
      (this as PlanningCalendar)._oPeople.hold();
      planningRows.adopt((this as PlanningCalendar).insertAggregation("rows", row, index, true), row);
      return this;
    },

    removeRow(which?: PlanningCalendarRow | string | number | null): PlanningCalendarRow | null {
      this._oPeople.hold();
      const row = this.removeAggregation<PlanningCalendarRow>("rows", which, true);
      if (row) planningRows.release(this, row);
      planningSelection.update(this);
      return row;
    },

    removeAllRows(): PlanningCalendarRow[] {
      this._oPeople.hold();
      const rows = this.removeAllAggregation<PlanningCalendarRow>("rows", true);
      for (const row of rows) planningRows.release(this, row);
      planningSelection.update(this);
      return rows;
    },

    destroyRows<This>(this: This): This {
      for (const row of (this as PlanningCalendar).removeAllRows()) row.destroy();
      return this;
    },

    invalidate(origin?: ManagedObject): void {
      if (origin instanceof PlanningCalendarView) this._bCheckView = true;
      Control.prototype.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name === "views") this._bCheckView = true;
      if (name === "toolbarContent") this._updateToolbar();
      else Control.prototype.invalidateAggregation.call(this, name, child);
    },

    /** The toolbar shows the app's controls without owning them. */
    _updateToolbar(): void {
      if (this._bIsBeingDestroyed) return;
      const hasContent = this.getToolbarContent().length > 0;
      if (hasContent) {
        this._oToolbar ??= Object.assign(new OverflowToolbar(`${this.getId()}-Toolbar`, { design: "Transparent" }), {
          _oPlanningCalendar: this,
          getContent: () => this.getToolbarContent(),
        });
      }
      this._getTable().setHeaderToolbar(hasContent ? this._oToolbar : null);
      if (hasContent) this._oToolbar?.invalidate();
    },

    onBeforeRendering() {
      if (this._bCheckView) this._showView();
      if (this._bCheckView) throw new Error(`PlanningCalendarView with key ${this.getViewKey()}not assigned ${this}`);
      this._oViews.fillSelect();
      planningSelection.update(this);
      this._updateToolbar();
    },

    onAfterRendering() {
      this._fitWidth(this.getDomRef()?.offsetWidth ?? 0);
      this._sResizeListener ??= ResizeHandler.register(this, this._resizeProxy);
      planningDates.watchNow(this);
    },

    _fitWidth(width: number): void {
      const size = width < this._iBreakPointTablet ? 0 : width < this._iBreakPointDesktop ? 1 : 2;
      if (width <= 0 || (size === this._iSize && screenSize() === this._iSizeScreen)) return;
      this._iSize = size;
      this._iSizeScreen = screenSize();
      this._showView();
    },

    onvekhomemodifiers(event: ControlEvent): void {
      if (takesControlKey(event, this)) planningRows.focusOutermost(this, "vekhome");
    },

    onvekendmodifiers(event: ControlEvent): void {
      if (takesControlKey(event, this)) planningRows.focusOutermost(this, "vekend");
    },

    exit() {
      this._getTable().removeAllItems();
      this._oViews.destroy();
      this._oSelectAllCheckBox?.destroy();
      this._oToolbar?.destroy();
    },
  },
);

defineGetters<PlanningCalendar>(PlanningCalendar.prototype, {
  _oTimeInterval: ({ _oViews }) => _oViews.calendars.Hour,
  _oDateInterval: ({ _oViews }) => _oViews.calendars.Day,
  _oMonthInterval: ({ _oViews }) => _oViews.calendars.Month,
  _aViews: ({ _oViews }) => _oViews.builtIn,
});

/** The setter of a property that only the rows show. */
function rowSetter<Value>(name: string) {
  return function <This>(this: This, value?: Value | null): This {
    const planning = (this as PlanningCalendar).setProperty(name, value, true);
    for (const row of planning.getRows()) planningRows.passSettings(planning, row);
    return this;
  };
}

function screenSize(): number {
  const { classList } = document.documentElement;
  return classList.contains("vekUiMedia-Std-Phone") ? 0 : classList.contains("vekUiMedia-Std-Tablet") ? 1 : 2;
}

/** Takes a key that was pressed with Ctrl or the command key alone, unless a field needs it. */
function takesControlKey(event: ControlEvent, planning: PlanningCalendar): boolean {
  if (event.altKey || event.shiftKey || event.target.matches("input, textarea") || planning.getRows().length === 0)
    return false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}

declare global {
  interface VekTypes {
    "vek.m.PlanningCalendar": PlanningCalendar;
  }
}

export default PlanningCalendar;
