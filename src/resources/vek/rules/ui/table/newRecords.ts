// The records that make up a new decision table, or a new column of one.
import type { Values } from "vek/ui/model/types";
import library from "../library";
import type RuleSession from "./RuleSession";

/** A parameter of the rule's result, as the expression language describes it. */
export interface ResultParameter {
  name?: string | null;
  paramId?: string;
  businessDataType?: string | null;
}

const { DecisionTableColumn, RuleFormat, RuleType } = library;

const newRecords = {
  /** One condition, the results, and a first row. What the rule has of a table already is kept. */
  createTable(session: RuleSession, HitPolicy: string, results: ResultParameter[]): void {
    const { context, owner } = session;
    session.update(context.getPath(), { Type: RuleType.DecisionTable, RuleFormat: RuleFormat.Advanced });
    if (!context.getProperty("DecisionTable")) session.create("/DecisionTables", { ...owner, HitPolicy });
    newRecords.createCondition(session, 1);
    for (const [at, parameter] of results.entries()) newRecords.createResult(session, 2 + at, parameter);

    const columnIds = Array.from({ length: 1 + results.length }, (_, at) => at + 1);
    if (session.rows.length) for (const Id of columnIds) newRecords.createCellsOfColumn(session, Id);
    else newRecords.createRow(session, 1, columnIds);
  },

  createCondition(session: RuleSession, Id: number, members: Values = {}): void {
    const key = { ...session.owner, Id };
    const empty = { Expression: "", ValueOnly: false, FixedOperator: "", Description: "" };
    session.create("/DecisionTableColumns", { ...key, Type: DecisionTableColumn.Condition });
    session.create("/DecisionTableColumnConditions", { ...key, ...empty, ...members });
  },

  createResult(session: RuleSession, Id: number, { name, paramId, businessDataType }: ResultParameter): void {
    const key = { ...session.owner, Id };
    const attribute = { DataObjectAttributeName: name, DataObjectAttributeId: paramId };
    session.create("/DecisionTableColumns", { ...key, Type: DecisionTableColumn.Result });
    session.create("/DecisionTableColumnResults", { ...key, ...attribute, BusinessDataType: businessDataType });
  },

  /** Behind all columns that are there. */
  addResults(session: RuleSession, results: ResultParameter[]): void {
    const count = session.columns.length;
    for (const [at, parameter] of results.entries()) {
      newRecords.createResult(session, count + 1 + at, parameter);
      newRecords.createCellsOfColumn(session, count + 1 + at);
    }
  },

  /** @param contents By the number of the row. */
  createCellsOfColumn(session: RuleSession, ColId: number, contents: Record<number, string> = {}): void {
    for (const row of session.rows) createCell(session, row.Id, ColId, contents[row.Id]);
  },

  /** @param contents By the number of the column. */
  createRow(session: RuleSession, Id: number, columnIds: number[], contents: Record<number, string> = {}): void {
    session.create("/DecisionTableRows", { ...session.owner, Id });
    for (const ColId of columnIds) createCell(session, Id, ColId, contents[ColId]);
  },
};

function createCell(session: RuleSession, RowId: number, ColId: number, Content = ""): void {
  session.create("/DecisionTableRowCells", { ...session.owner, RowId, ColId, Content });
}

export default newRecords;
