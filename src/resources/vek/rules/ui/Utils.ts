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

  /**
   * A rule with its table as one record, as `validateRule` takes it. Pending changes are part of it.
   * @param rowKeys Of the only rows that are wanted.
   */
  getDTRuleData(model: Source, rulePath: string, rowKeys?: string[]): Values | null {
    const rule = model.getProperty(rulePath);
    const table = rule && model.getProperty(`${rulePath}/DecisionTable`);
    if (!table) return rule ?? null;
    const columns = Utils.getDTRuleColumnsData(model, rulePath);
    const rows = rowKeys ? collectRows(model, rowKeys) : Utils.getDTRuleRowsData(model, rulePath);
    const lists = { ...(columns && { DecisionTableColumns: columns }), ...(rows && { DecisionTableRows: rows }) };
    return { ...script.deepCopy(rule), DecisionTable: { ...script.deepCopy(table), ...lists } };
  },

  getDTRuleColumnsData: (model: Source, rulePath: string): Results | null =>
    collect(model, model.getProperty(`${rulePath}/DecisionTable/DecisionTableColumns`), (column, path) => {
      const [Condition, Result] = ["Condition", "Result"].map((name) => model.getProperty(`${path}/${name}`));
      return { ...script.deepCopy(column), ...(Condition && { Condition }), ...(Result && { Result }) };
    }),

  getDTRuleRowsData: (model: Source, rulePath: string): Results | null =>
    collectRows(model, model.getProperty(`${rulePath}/DecisionTable/DecisionTableRows`)),
};

const collectRows = (model: Source, keys: unknown): Results | null =>
  collect(model, keys, (row, path) => {
    const Cells = collect(model, model.getProperty(`${path}/Cells`), (cell) => cell);
    return { ...script.deepCopy(row), ...(Cells && { Cells }) };
  });

/** A list still names the records that were deleted since it was read. */
function collect(model: Source, keys: unknown, take: (record: Values, path: string) => Values): Results | null {
  if (!Array.isArray(keys)) return null;
  const results = keys.flatMap((key) => {
    const record = model.getProperty(`/${key}`);
    return record ? take(record, `/${key}`) : [];
  });
  return { results };
}

export default Utils;
