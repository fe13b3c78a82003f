/*
 * Builds the table of a planning calendar with an info toolbar that holds the header, the view
 * select and the today button. The parts are stored in fields of the planning calendar, where the
 * other planning modules find them, and the table is returned to the caller. Texts come from
 * `_oRB`, which must be there before the call.
 */
import Button from "../Button";
import Column from "../Column";
import type PlanningCalendar from "../PlanningCalendar";
import Select from "../Select";
import Table from "../Table";
import Toolbar from "../Toolbar";
import PlanningHeader from "./PlanningHeader";
import planningSelection from "./planningSelection";

/** Makes a planning calendar's table, and the bar above it that every view has. */
export default function buildFrame(planning: PlanningCalendar): Table {
  const id = planning.getId();
  const select = new Select(`${id}-IntType`, { maxWidth: "15rem", ariaLabelledBy: `${id}-SelDescr` });
  // The key is set before the event is fired, so that handlers already meet the new view. The
  // today button keeps the same order with the start date.
  planning._oIntervalTypeSelect = select.attachChange(() =>
    planning.setViewKey(select.getSelectedItem()?.getKey()).fireViewChange(),
  );
  planning._oTodayButton = new Button(`${id}-Today`, { type: "Transparent" })
    .setText(planning._oRB.getText("PLANNINGCALENDAR_TODAY"))
    .attachPress(() => planning.setStartDate(new Date()).fireStartDateChange());
  planning._oHeaderToolbar = new Toolbar(`${id}-HeaderToolbar`, {
    design: "Transparent",
    content: [select, planning._oTodayButton],
  });
  planning._oCalendarHeader = new PlanningHeader(`${id}-CalHead`, { toolbar: planning._oHeaderToolbar });
  planning._oInfoToolbar = new Toolbar(`${id}-InfoToolbar`, {
    height: "auto",
    design: "Transparent",
    content: [planning._oCalendarHeader],
  });
  // The mode is only a starting value; `planningSelection.update` sets it by the rows and the kind
  // of selection.
  return new Table(`${id}-Table`, {
    infoToolbar: planning._oInfoToolbar,
    mode: "SingleSelectMaster",
    ariaLabelledBy: `${id}-Descr`,
    columns: [
      new Column({ styleClass: "vekMPlanCalRowHead" }),
      new Column({ width: "80%", styleClass: "vekMPlanCalAppRow", minScreenWidth: "Desktop", demandPopin: true }),
    ],
    selectionChange: () => planningSelection.followTable(planning),
  });
}
