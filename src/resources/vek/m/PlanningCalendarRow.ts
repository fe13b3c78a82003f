import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Element from "vek/ui/core/Element";
import type { FocusInfo } from "vek/ui/core/FocusHandler";
import CalendarAppointment from "vek/ui/unified/CalendarAppointment";
import CalendarRow from "vek/ui/unified/CalendarRow";
import ColumnListItem from "./ColumnListItem";
import CalenderRowHeader from "./planning/CalenderRowHeader";

interface PlanningCalendarRow extends Declared<typeof PlanningCalendarRow> {
  _oColumnListItem: ColumnListItem;
}

/** One person or thing in a planning calendar. It owns the appointments; its line of the table draws them. */
const PlanningCalendarRow = defineClass("vek.m.PlanningCalendarRow").extends(
  Element,
  {
    library: "vek.m",
    properties: {
      title: { type: "string", group: "Data" },
      text: { type: "string", group: "Data" },
      icon: { type: "vek.ui.core.URI", group: "Data", defaultValue: null },
      nonWorkingDays: { type: "int[]", group: "Misc", defaultValue: null },
      nonWorkingHours: { type: "int[]", group: "Misc", defaultValue: null },
      selected: { type: "boolean", group: "Data", defaultValue: false },
      key: { type: "string", group: "Data", defaultValue: null },
    },
    aggregations: {
      appointments: { type: "vek.ui.unified.CalendarAppointment" },
      intervalHeaders: { type: "vek.ui.unified.CalendarAppointment" },
    },
  },
  {
    init() {
      const id = this.getId();
      const header = new CalenderRowHeader(`${id}-Head`).setParentRow(this);
      const strip = new CalendarRow(`${id}-CalRow`, {
        checkResize: false,
        updateCurrentTime: false,
        ariaLabelledBy: header,
      });
      Object.assign(strip, {
        _oPlanningCalendarRow: this,
        getAppointments: () => this.getAppointments(),
        getIntervalHeaders: () => this.getIntervalHeaders(),
      });
      this._oColumnListItem = new ColumnListItem(`${id}-CLI`, { cells: [header, strip] });
    },

    getColumnListItem(): ColumnListItem {
      return this._oColumnListItem;
    },

    getCalendarRow(): CalendarRow {
      return this._oColumnListItem.getCells()[1] as CalendarRow;
    },

    _getHeader(): CalenderRowHeader {
      return this._oColumnListItem.getCells()[0] as CalenderRowHeader;
    },

    setTitle<This>(this: This, title?: string | null): This {
      (this as PlanningCalendarRow).setProperty("title", title, true)._getHeader().setTitle(title);
      return this;
    },

    setText<This>(this: This, text?: string | null): This {
      const row = (this as PlanningCalendarRow).setProperty("text", text, true);
      row._getHeader().setDescription(text);
      row.getCalendarRow().toggleStyleClass("vekMPlanCalRowLarge", Boolean(text));
      return this;
    },

    setIcon<This>(this: This, icon?: string | null): This {
      (this as PlanningCalendarRow).setProperty("icon", icon, true)._getHeader().setIcon(icon);
      return this;
    },

    setTooltip<This>(this: This, tooltip?: string | VekTypes["vek.ui.core.TooltipBase"] | null): This {
      const row = (this as PlanningCalendarRow).setAggregation("tooltip", tooltip, true);
      row._getHeader().setTooltip(row.getTooltip_Text());
      return this;
    },

    setNonWorkingDays<This>(this: This, days?: number[] | null): This {
      (this as PlanningCalendarRow).setProperty("nonWorkingDays", days, true).getCalendarRow().setNonWorkingDays(days);
      return this;
    },

    setNonWorkingHours<This>(this: This, hours?: number[] | null): This {
      (this as PlanningCalendarRow)
        .setProperty("nonWorkingHours", hours, true)
        .getCalendarRow()
        .setNonWorkingHours(hours);
      return this;
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      (this as PlanningCalendarRow).setProperty("selected", selected, true)._oColumnListItem.setSelected(selected);
      return this;
    },

    invalidate(origin?: ManagedObject): void {
      if (origin instanceof CalendarAppointment) this.getCalendarRow()?.invalidate();
      else Element.prototype.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name === "appointments" || name === "intervalHeaders") this.getCalendarRow()?.invalidate();
      else Element.prototype.invalidateAggregation.call(this, name, child);
    },

    applyFocusInfo<This extends Element>(this: This, info?: FocusInfo): This {
      (this as Element as PlanningCalendarRow).getCalendarRow().applyFocusInfo(info);
      return this;
    },

    exit() {
      this._oColumnListItem.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.PlanningCalendarRow": PlanningCalendarRow;
  }
}

export default PlanningCalendarRow;
