import CheckBox from "../CheckBox";
import type PlanningCalendar from "../PlanningCalendar";

/** The selection of a planning calendar's rows: the table's mode, and the check box for all. */
const planningSelection = {
  /** After the rows, the kind of selection, the view or the screen have changed. */
  update(planning: PlanningCalendar): void {
    const isSingle = planning.getSingleSelection();
    const hasNoChoice = !planning.getShowRowHeaders() && planning.getRows().length === 1;
    planning._getTable().setMode(!isSingle ? "MultiSelect" : hasNoChoice ? "None" : "SingleSelectMaster");
    if (!isSingle) planning._oSelectAllCheckBox ??= createCheckBox(planning);
    planningSelection.updateCheckBox(planning);
    arrangeToolbar(planning, isSingle ? undefined : planning._oSelectAllCheckBox);
  },

  updateCheckBox(planning: PlanningCalendar): void {
    const rows = planning._oSelectAllCheckBox ? planning.getRows() : [];
    planning._oSelectAllCheckBox?.setSelected(rows.length > 0 && rows.every((row) => row.getSelected()));
  },

  /** Takes over what the user has done in the table. */
  followTable(planning: PlanningCalendar): void {
    const rows = planning.getRows().filter((row) => row.getSelected() !== row.getColumnListItem().getSelected());
    for (const row of rows) row.setProperty("selected", !row.getSelected(), true);
    if (rows.length > 0) planning.fireRowSelectionChange({ rows });
  },
};

function createCheckBox(planning: PlanningCalendar): CheckBox {
  const checkBox = new CheckBox(`${planning.getId()}-All`).setText(planning._oRB.getText("COLUMNSPANEL_SELECT_ALL"));
  return checkBox.attachSelect(() => {
    const selected = checkBox.getSelected();
    const rows = planning.getRows().filter((row) => !selected || !row.getSelected());
    planning.selectAllRows(selected).fireRowSelectionChange({ rows });
  });
}

/** The check box stands above the rows' own: in the corner, or on a line of the toolbar. */
function arrangeToolbar(planning: PlanningCalendar, checkBox?: CheckBox): void {
  const { _oInfoToolbar: toolbar, _oCalendarHeader: header } = planning;
  const calendar = planning._oViews.shown;
  const isDesktop = planning._iSizeScreen === 2;
  const isInCorner = isDesktop && planning.getShowRowHeaders();
  const order = isInCorner
    ? [header, calendar]
    : isDesktop
      ? [header, checkBox, calendar]
      : [header, calendar, checkBox];
  const wanted = order.filter((control) => control !== undefined);
  const present = toolbar.getContent();
  header.setAllCheckBox(isInCorner ? checkBox : null);
  for (const control of present) if (!wanted.some((other) => other === control)) toolbar.removeContent(control);
  for (const [index, control] of wanted.entries()) {
    if (toolbar.indexOfContent(control) !== index) toolbar.insertContent(control, index);
  }
}

export default planningSelection;
