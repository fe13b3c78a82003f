// What a column of a decision table consists of, and where its cells find their data.
import Label from "vek/m/Label";
import Text from "vek/m/Text";
import type Context from "vek/ui/model/Context";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import Column from "vek/ui/table/Column";
import type Table from "vek/ui/table/Table";
import DecisionTableCell from "../DecisionTableCell";
import getText from "../getText";
import library from "../library";
import literals from "../parser/businessLanguage/services/literals";
import cellOf from "./cellOf";
import validationStatus from "./validationStatus";

const { Condition, Result } = library.DecisionTableColumn;

interface Place {
  /** The rule's columns. */
  all: Values[];
  /** Whether no result stands right before it. */
  isFirstOfKind: boolean;
  prefix: string;
  language?: string | null;
}

/** The `prefix` is what stands before each path into the model of the rules service. */
const columns = {
  create(id: string, context: Context, { all, isFirstOfKind, prefix, language }: Place): Column {
    const { Id, Type } = context.getObject();
    const group = columns.createIfThenHeader(context, isFirstOfKind);
    const description = columns.createDescriptionHeader(context, prefix);
    const following = all.filter((other) => other.Id >= Id);
    const span = following.findIndex((other) => other.Type !== Type);
    const headerSpan = group.getText() ? (span < 0 ? following.length : span) : 1;
    const multiLabels = [group, description];
    const column = new Column(id, { width: "11rem", resizable: false, multiLabels, headerSpan });
    if (Type === Result) {
      column._sCellClass = `vekRULDecisionTableResult ${isFirstOfKind ? "vekRULDecisionTableFirstResult" : ""}`;
    }
    return column.setTemplate(columns.createCell(context, prefix, language));
  },

  createIfThenHeader(column: Context, isFirstOfKind: boolean): Label {
    const { Id, Type } = column.getObject();
    const key = Id === 1 ? "conditionIfColumn" : Type === Result && isFirstOfKind && "resultThenColumn";
    return new Label({ design: "Bold", required: Id === 1 }).setText(key ? getText(key) : "");
  },

  createDescriptionHeader(column: Context, prefix: string): Text {
    const { Id, Type } = column.getObject();
    const path = prefix + detailsOf(column, Type, Id);
    const names = Type === Condition ? ["Expression", "FixedOperator"] : ["DataObjectAttributeName"];
    const binding = () => ({
      parts: names.map((name) => ({ path: `${path}/${name}` })),
      formatter: (...values: (string | null | undefined)[]) =>
        values[0] === undefined ? "" : literals.toShown(values.join(" ")),
    });
    // A page that names no density is cozy.
    const isCozy = document.querySelector(".vekUiSizeCozy") || !document.querySelector(".vekUiSizeCompact");
    const header = new Text({ maxLines: isCozy ? 3 : 1, text: binding(), tooltip: binding() });
    return header.addStyleClass("vekRULDecisionTableColumnHeaderLabel");
  },

  createCell(column: Context, prefix: string, language?: string | null): DecisionTableCell {
    const { Id, Type } = column.getObject();
    const cell = new DecisionTableCell({ editable: "{dtModel>/editable}", expressionLanguage: language });
    cell.data({ colId: Id, colType: Type, bindModelName: prefix });
    return cell;
  },

  /** Whether the grid's columns are still those of the rule. */
  areShownBy(grid: Table, wanted: Values[]): boolean {
    const shown = grid.getColumns();
    const isShown = ({ Id, Type }: Values, at: number) => {
      const cell = shown[at].getTemplate();
      return cell?.data("colId") === Id && cell?.data("colType") === Type;
    };
    return wanted.length === shown.length && wanted.every(isShown);
  },

  /** Between a deletion and the next read a row may have no cells. */
  pointCell(cell: DecisionTableCell, row?: Context): void {
    const [colId, colType, prefix] = ["colId", "colType", "bindModelName"].map((key) => cell.data(key));
    const key = row && cellOf(row.getModel(), row.getPath().slice(1), colId);
    cell.setValuePath(key ? `${prefix}/${key}/Content` : "null");
    if (!row || !key) return;
    const details = prefix + detailsOf(row, colType, colId);
    // Only an editor reads these, so the cell needs no drawing.
    const point = (name: string, member: string) => cell.setProperty(name, `${details}/${member}`, true);
    if (colType === Condition) {
      point("headerValuePath", "Expression");
      point("fixedOperatorPath", "FixedOperator");
    } else {
      point("typePath", "BusinessDataType");
    }
    cell.setValueStateTextPath(`dtModel>/validationStatus/${validationStatus.keyOf(row.getProperty("Id"), colId)}`);
  },
};

/** The path of a column's condition or result, from any record of the same table. */
function detailsOf(record: Context, type: string, Id: number): string {
  const set = type === Condition ? "DecisionTableColumnConditions" : "DecisionTableColumnResults";
  return `/${(record.getModel() as ODataModel).createKey(set, { ...record.getObject(), Id })}`;
}

export default columns;
