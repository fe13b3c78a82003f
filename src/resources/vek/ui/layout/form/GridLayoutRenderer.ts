import type Control from "vek/ui/core/Control";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import findLayoutData from "../findLayoutData";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import FormLayoutRenderer from "./FormLayoutRenderer";
import GridElementData from "./GridElementData";
import type GridLayout from "./GridLayout";

interface Cell {
  control: Control | null;
  columns: number;
  lines?: number;
}

const COLUMNS = 16;
const LABEL_COLUMNS = 3;

const dataOf = (control: Control | null) => findLayoutData(control, GridElementData);
/** 0 for "auto" and "full". */
const columnsOf = (control: Control | null) => Number(dataOf(control)?.getHCells()) || 0;
const isFullSize = (row: FormElement) =>
  row.getFields().length === 1 && dataOf(row.getFields()[0])?.getHCells() === "full";

export default Renderer.extend(FormLayoutRenderer, {
  getMainClass: (): string => "vekUiFormGrid",

  /** Whether the row's only field takes a whole line, below its label. */
  checkFullSizeElement: (_layout: GridLayout, row: FormElement): boolean => isFullSize(row),

  renderContainers(output: RenderManager, layout: GridLayout, form: Form): void {
    const groups = form._getVisibleContainers();
    table(output, COLUMNS, () => {
      for (let group = groups.shift(); group; group = groups.shift()) {
        if (!layout._isHalf(group)) renderGroup(output, group, COLUMNS);
        else renderPair(output, groups[0] && layout._isHalf(groups[0]) ? [group, ...groups.splice(0, 1)] : [group]);
      }
    });
  },
});

function table(output: RenderManager, columns: number, renderBody: () => void): void {
  output.open("table", { class: "vekUiFormGridTable", role: "presentation" });
  output.open("colgroup").element("col", { span: columns }).close("colgroup").open("tbody");
  renderBody();
  output.close("tbody").close("table");
}

function renderPair(output: RenderManager, groups: FormContainer[]): void {
  output.open("tr");
  for (const group of groups) {
    output.open("td", { class: "vekUiFormGridHalf", colspan: COLUMNS / 2 });
    table(output, COLUMNS / 2, () => renderGroup(output, group, COLUMNS / 2));
    output.close("td");
  }
  output.close("tr");
}

function renderGroup(output: RenderManager, group: FormContainer, columns: number): void {
  if (group.getToolbar() || group.getTitle()) {
    output
      .open("tr")
      .open("td", { class: "vekUiFormGridHeader", colspan: columns, title: group.getTooltip_AsString() });
    FormLayoutRenderer.renderHeader(output, group);
    output.close("td").close("tr");
  }
  if (group._isCollapsed()) return;
  const rows = group._getVisibleElements();
  /** For each line to come, the columns that tall cells of earlier lines take in it. */
  const taken: number[] = [];
  for (const row of rows) {
    arrange(row, columns - (taken[0] ?? 0)).forEach((cells, index) => {
      taken.shift();
      output.open("tr", index === 0 ? { root: row } : undefined);
      for (const { control, columns: colspan, lines = 1 } of cells) {
        // A tall cell ends with its group.
        const rowspan = Math.min(lines, rows.length - rows.indexOf(row));
        for (let line = 0; line < rowspan - 1; line++) taken[line] = (taken[line] ?? 0) + colspan;
        const isLabel = control && control === row.getLabelControl();
        output.open("td", {
          class: ["vekUiFormGridCell", isLabel && "vekUiFormElementLbl"],
          colspan,
          rowspan: rowspan > 1 && rowspan,
        });
        output.renderControl(control).close("td");
      }
      output.close("tr");
    });
  }
}

/** The lines of one row. Fields without a width share what is left; those that don't fit go on in the next line. */
function arrange(row: FormElement, room: number): Cell[][] {
  const label = row.getLabelControl();
  const fields = row.getFields();
  if (isFullSize(row)) return row._getControls().map((control) => [{ control, columns: Math.max(room, 1) }]);

  const indent = label ? Math.max(Math.min(columnsOf(label) || LABEL_COLUMNS, room - 1), 1) : 0;
  const width = Math.max(room - indent, 1);
  let sharing = fields.filter((field) => !columnsOf(field)).length;
  let rest = fields.reduce((left, field) => left - columnsOf(field), width);
  const lines: Cell[][] = [label ? [{ control: label, columns: indent }] : []];
  let used = 0;
  for (const control of fields) {
    const columns = Math.min(columnsOf(control) || Math.max(Math.ceil(rest / sharing--), 1), width);
    if (!columnsOf(control)) rest -= columns;
    if (used + columns > width) {
      lines.push(label ? [{ control: null, columns: indent }] : []);
      used = 0;
    }
    used += columns;
    lines.at(-1)?.push({ control, columns, lines: dataOf(control)?.getVCells() });
  }
  return lines;
}
