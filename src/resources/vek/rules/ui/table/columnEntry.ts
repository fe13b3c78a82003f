// What can stand in the cells of a column.
import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import library from "../library";
import literals from "../parser/businessLanguage/services/literals";
import type RuleSession from "./RuleSession";

const { DecisionTableColumn, ExpressionType, ValidationStatus } = library;

const columnEntry = {
  isValid(table: DecisionTable, { Type, Id }: Values, entry: string): boolean {
    const { model, owner } = table._oSession as RuleSession;
    const isResult = Type === DecisionTableColumn.Result;
    const set = `DecisionTableColumn${isResult ? "Results" : "Conditions"}`;
    const { Expression, FixedOperator, BusinessDataType } =
      model.getProperty(`/${model.createKey(set, { ...owner, Id })}`) ?? {};
    const type = isResult ? BusinessDataType : ExpressionType.BooleanEnhanced;
    const prefix = isResult || Expression === "true" ? "" : `${Expression} ${FixedOperator} `;
    return askLanguage(table, (it) => it.validateExpression(prefix + entry, type))?.status === ValidationStatus.Success;
  },

  /** Texts and dates get their quotes, which spreadsheets swallow: some both, some only the first. */
  adapt(table: DecisionTable, column: Values, text: string): string {
    const isValid = (entry: string) => columnEntry.isValid(table, column, entry);
    const quoted = literals.quote(text.endsWith("'") ? `'${text}` : text);
    return text && !isValid(text) && isValid(quoted) ? quoted : text;
  },
};

export default columnEntry;
