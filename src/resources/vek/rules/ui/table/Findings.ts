import type Context from "vek/ui/model/Context";
import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import Utils from "../Utils";
import Band from "./Band";
import Doubts from "./Doubts";
import type RuleSession from "./RuleSession";
import validationStatus, { type ValidationStatus } from "./validationStatus";

/** What is wrong with the rule on show: a message for each cell, and a band that sums up. */
export default class Findings {
  readonly band = new Band({ press: () => this.follow() });
  /** What was entered and has no place any more stays in sight until the user has taken note of it. */
  readonly lostTexts = new Band({ action: getText("applyChangesBtn"), press: () => this.forgetLostTexts() });
  readonly doubts: Doubts;
  /** With their rule: the user may have turned to another one by now. */
  private lost: { text: string; rule: Context }[] = [];
  /** The wrong cell that the user was led to last. */
  private last: [rowId: number, colId: number] = [0, 0];

  constructor(private readonly table: DecisionTable) {
    this.doubts = new Doubts(table);
  }

  /** Checks the rule as the model holds it. */
  check(): void {
    this.doubts.forget();
    const status = this.statusOf((rule) => rule);
    if (status) this.show(status);
  }

  /** After an edit only its row is checked, since a large rule takes long. What concerns all rows needs all. */
  checkRowOf(cellPath: string): void {
    const path = cellPath.slice(this.table._getBindModelName().length, cellPath.lastIndexOf("/"));
    const rowId: number | undefined = this.table._oSession?.model.getProperty(path)?.RowId;
    const ofRow = this.statusOf((rule) => Utils.withRows(rule, ({ Id }) => Id === rowId));
    if (!rowId || !ofRow) return;
    if (ofRow.genericError || this.status.genericError) this.check();
    else this.show(validationStatus.withRow(this.status, rowId, ofRow));
  }

  show(status = this.status): void {
    this.table._internalModel.setProperty("/validationStatus", status);
    const session = this.table._oSession;
    if (!this.table.getEditable() || !this.mayCheck()) this.doubts.check(null);
    for (const text of session?.lostTexts.splice(0) ?? [])
      this.lost.push({ text, rule: (session as RuleSession).context });
    const lost = this.lost.map(({ text, rule }) =>
      rule === session?.context ? text : [rule.getProperty("Name"), text].filter(Boolean).join(": "),
    );
    this.lostTexts.setText(lost.length ? getText("lostTexts", [lost.join("; ")]) : "");
    const wrong = validationStatus.wrongCells(status).length;
    const texts = [
      session?.failure,
      ...(status.genericError ?? []),
      status.errorInColumnHeader && getText("errorInColumnHeader"),
      wrong && getText("wrongCells", [wrong]),
    ];
    const action = session?.isRead === false ? "readAgain" : wrong && "nextWrongCell";
    this.band.setText(texts.filter(Boolean).join("\n")).setAction(action ? getText(action) : "");
  }

  private forgetLostTexts(): void {
    this.lost = [];
    this.show();
  }

  private get status(): ValidationStatus {
    return this.table._internalModel.getProperty("/validationStatus");
  }

  private mayCheck(): boolean {
    const session = this.table._oSession;
    return !!session && !session.isBusy && session.isRead && session.columns.length > 0;
  }

  private statusOf(select: (rule: Values) => Values): ValidationStatus | undefined {
    if (!this.mayCheck()) return undefined;
    const { table } = this;
    const { model, context } = table._oSession as RuleSession;
    const rule = Utils.getDTRuleData(model, context.getPath());
    this.doubts.check(rule);
    const result = rule && askLanguage(table, (language) => language.validateRule(select(rule)));
    const hasFailed = result === undefined && table.getExpressionLanguage();
    return hasFailed ? { genericError: [getText("validationFailed")] } : table._buildMessagesStructure(result);
  }

  /** Reads again what could not be read, or opens the next wrong cell, which then shows its message. */
  private follow(): void {
    const { table } = this;
    if (table._oSession?.isRead === false) {
      table._readRuleData();
      return;
    }
    const [row, column] = this.last;
    const wrong = validationStatus.wrongCells(this.status);
    const next = wrong.find(([rowId, colId]) => rowId > row || (rowId === row && colId > column)) ?? wrong[0];
    if (!next) return;
    this.last = next;
    table._oGrid._oFocus.goTo(next[0] - 1, next[1]);
    document.activeElement?.querySelector("input")?.focus();
  }
}
