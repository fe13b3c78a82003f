import type Context from "vek/ui/model/Context";
import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import Utils from "../Utils";
import Band from "./Band";
import Doubts from "./Doubts";
import inTurns from "./inTurns";
import type RuleSession from "./RuleSession";
import validationStatus, { type ValidationStatus } from "./validationStatus";

/** Checking more takes too long for one go. */
const ROWS_AT_ONCE = 100;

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

  /** Checks the rule as the model holds it. Of a large one, the rows in view come first. */
  check(): void {
    const { _oGrid: grid, _oSession: session, lifetime } = this.table;
    const checking = lifetime.renew("check");
    const rows = session?.rowKeys ?? [];
    this.doubts.forget();
    session?.forgetRefusal();
    if (rows.length <= ROWS_AT_ONCE) {
      this.checkAll();
      return;
    }
    const first = grid.getFirstVisibleRow();
    const inView = this.read(rows.slice(first, first + grid.getVisibleRowCount()));
    if (inView) this.show(this.withRowsOf(inView, this.ask(inView)));
    // What the language has seen in portions it still knows when it gets the whole, which then takes little time.
    const look = (portion: string[]) => {
      const rule = this.read(portion);
      if (!rule) return;
      this.doubts.look(rule);
      this.ask(rule);
    };
    inTurns(rows, checking, look, () => this.checkAll());
  }

  private checkAll(): void {
    const rule = this.read();
    if (!rule) return;
    this.doubts.check(rule);
    this.show(this.ask(rule));
  }

  /** After an edit only its row is checked. */
  checkRowOf(cellPath: string): void {
    const session = this.table._oSession;
    const path = cellPath.slice(this.table._getBindModelName().length, cellPath.lastIndexOf("/"));
    const Id: number | undefined = session?.model.getProperty(path)?.RowId;
    const key = Id && session?.model.createKey("DecisionTableRows", { ...session.owner, Id });
    const rule = key && this.read([key]);
    if (!rule) return;
    this.doubts.checkRows(rule);
    const ofRow = this.ask(rule);
    // What concerns all rows needs all.
    if (ofRow.genericError || this.status.genericError) this.check();
    else this.show(this.withRowsOf(rule, ofRow));
  }

  /** Nobody is to see anything of a rule that is not there, or that he may not change. */
  clear(): void {
    this.table.lifetime.renew("check").end();
    this.show({});
  }

  show(status = this.status): void {
    this.table._internalModel.setProperty("/validationStatus", status);
    const session = this.table._oSession;
    if (!this.table.getEditable() || !this.mayCheck()) this.doubts.check(null);
    for (const text of session?.seen.lostTexts.splice(0) ?? [])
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

  /** @param rowKeys Of the only rows that are wanted. */
  private read(rowKeys?: string[]): Values | null {
    const { model, context } = (this.table._oSession ?? {}) as RuleSession;
    return this.mayCheck() ? Utils.getDTRuleData(model, context.getPath(), rowKeys) : null;
  }

  private ask(rule: Values): ValidationStatus {
    const { table } = this;
    const result = askLanguage(table, (language) => language.validateRule(rule));
    const hasFailed = result === undefined && table.getExpressionLanguage();
    return hasFailed ? { genericError: [getText("validationFailed")] } : table._buildMessagesStructure(result);
  }

  /** What is known, with news of the rows that a rule has here. */
  private withRowsOf(rule: Values, news: ValidationStatus): ValidationStatus {
    const rows: Values[] = rule.DecisionTable.DecisionTableRows.results;
    return validationStatus.withRows(
      this.status,
      rows.map(({ Id }) => Id),
      news,
    );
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
