import type Model from "vek/ui/model/Model";
import type { Values } from "vek/ui/model/types";
import script from "vek.util.script";

type Source = Pick<Model, "getProperty">;
type Results = { results: Values[] };

const Utils = {
  /** The major version of Internet Explorer; false in any other browser. */
  msieversion(): number | false {
    const version = /.MSIE (\d+)|.Trident\/.*?rv:(\d+)/.exec(navigator.userAgent);
    return version ? Number(version[1] ?? version[2]) : false;
  },

  /** Decodes escapes with a backslash, then those with a percent sign. */
  parseUTFToString(text: string): string {
    const character = (code: string) => String.fromCharCode(Number.parseInt(code, 16));
    return text
      .replace(/\\u([\da-f]{4})/gi, (_, code) => character(code))
      .replace(/%u([\da-fA-F]{4})|%([\da-fA-F]{2})/g, (_, long, short) => character(long ?? short));
  },

  /** A rule with its table as one record, as `validateRule` takes it. Pending changes are part of it. */
  getDTRuleData(model: Source, rulePath: string): Values | null {
    const rule = model.getProperty(rulePath);
    const table = rule && model.getProperty(`${rulePath}/DecisionTable`);
    if (!table) return rule ?? null;
    const columns = Utils.getDTRuleColumnsData(model, rulePath);
    const rows = Utils.getDTRuleRowsData(model, rulePath);
    const lists = { ...(columns && { DecisionTableColumns: columns }), ...(rows && { DecisionTableRows: rows }) };
    return { ...script.deepCopy(rule), DecisionTable: { ...script.deepCopy(table), ...lists } };
  },

  /** Such a rule with only those of its rows that pass. */
  withRows(rule: Values, isWanted: (row: Values) => boolean): Values {
    const { DecisionTable } = rule;
    const results = DecisionTable?.DecisionTableRows?.results.filter(isWanted);
    return results ? { ...rule, DecisionTable: { ...DecisionTable, DecisionTableRows: { results } } } : rule;
  },

  getDTRuleColumnsData: (model: Source, rulePath: string): Results | null =>
    collect(model, `${rulePath}/DecisionTable/DecisionTableColumns`, (column, path) => {
      const [Condition, Result] = ["Condition", "Result"].map((name) => model.getProperty(`${path}/${name}`));
      return { ...script.deepCopy(column), ...(Condition && { Condition }), ...(Result && { Result }) };
    }),

  getDTRuleRowsData: (model: Source, rulePath: string): Results | null =>
    collect(model, `${rulePath}/DecisionTable/DecisionTableRows`, (row, path) => {
      const Cells = collect(model, `${path}/Cells`, (cell) => cell);
      return { ...script.deepCopy(row), ...(Cells && { Cells }) };
    }),
};

/** A list still names the records that were deleted since it was read. */
function collect(model: Source, listPath: string, take: (record: Values, path: string) => Values): Results | null {
  const keys: unknown = model.getProperty(listPath);
  if (!Array.isArray(keys)) return null;
  const results = keys.flatMap((key) => {
    const record = model.getProperty(`/${key}`);
    return record ? take(record, `/${key}`) : [];
  });
  return { results };
}

export default Utils;
