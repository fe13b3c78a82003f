// What can stand in the cells of a column.
import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import inUsualWidth from "../editor/inUsualWidth";
import library from "../library";
import literals from "../parser/businessLanguage/services/literals";
import wordings from "../parser/businessLanguage/services/wordings";
import localEntry from "./localEntry";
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

  /** One at a time: in a list "1,5" is two. */
  takesNumber(table: DecisionTable, column: Values): boolean {
    return columnEntry.isValid(table, column, "1") && !columnEntry.isValid(table, column, "1, 5");
  },

  /** As the rule has it. Texts and dates get their quotes, which spreadsheets swallow: some both, some only the first. */
  adapt(table: DecisionTable, column: Values, text: string): string {
    const isValid = (entry?: string) => !!entry && columnEntry.isValid(table, column, entry);
    const usual = inUsualWidth(literals.toStored(text), isValid);
    if (!text || isValid(usual)) return usual;
    const lacksFirst = text.endsWith("'") && !text.startsWith("'");
    const quoted = literals.quote(lacksFirst ? `'${text}` : text);
    // A column of texts takes any, also one that looks like a day.
    const isDay = localEntry.isDay(text) && !text.endsWith("'") && !isValid("'?'");
    // By its points a day is told from a month. Otherwise the user's order holds, or a column would be read by halves.
    const isClear = !isDay || text.includes(".");
    const entries = [
      localEntry.toNumber(text),
      localEntry.toBoolean(text),
      isClear && quoted,
      isDay && localEntry.toDay(text),
      wordings.asText(quoted),
    ];
    return entries.find((entry) => entry && isValid(entry)) || text;
  },
};

export default columnEntry;
