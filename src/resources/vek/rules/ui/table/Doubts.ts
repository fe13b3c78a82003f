import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import findDoubts from "../findDoubts";
import getText from "../getText";
import library from "../library";
import literals from "../parser/businessLanguage/services/literals";
import Band from "./Band";

const { DecisionTableColumn, RuleHitPolicy } = library;

/** Tells what a rule may mean that nobody has meant, though nothing in it is wrong. */
export default class Doubts {
  readonly band = new Band({ type: "Warning" });

  /** Of each text that was looked at. */
  private readonly known = new Map<string, string[]>();
  /** By their numbers. */
  private readonly rows = new Map<number, { doubts: string[]; isFree: boolean }>();

  constructor(private readonly table: DecisionTable) {}

  /** The language may see the same texts with other eyes by now. */
  forget(): void {
    this.known.clear();
  }

  /** @param rule With its table as one record. */
  check(rule?: Values | null): void {
    this.rows.clear();
    this.checkRows(rule);
  }

  /** What is known of rows that the rule doesn't have here stays. */
  checkRows(rule?: Values | null): void {
    this.look(rule);
    const isFirstMatch = rule?.DecisionTable?.HitPolicy === RuleHitPolicy.FirstMatch;
    const texts = [
      ...conditionsOf(rule).flatMap(({ Condition }) => this.checkHead(Condition?.Expression ?? "")),
      ...(isFirstMatch ? this.findHidingRow() : []),
      ...[...this.rows.values()].flatMap(({ doubts }) => doubts),
    ];
    this.band.setText([...new Set(texts)].join("\n"));
  }

  /** Looks at the rule's rows, and says nothing yet. */
  look(rule?: Values | null): void {
    const conditions = conditionsOf(rule);
    for (const row of listOf(rule, "DecisionTableRows")) {
      const isFree = conditions.every((_, at) => !row.Cells?.results[at]?.Content?.trim());
      this.rows.set(row.Id, { doubts: this.checkCells(listOf(rule, "DecisionTableColumns"), row), isFree });
    }
  }

  private checkHead(expression: string): string[] {
    const isJoined = /\b(?:and|or)\b/i.test(expression);
    const isOpen = isJoined && askLanguage(this.table, (language) => language._getGrouping(expression)?.isOpen);
    return isOpen ? [getText("headWithoutBrackets", [literals.toShown(expression)])] : [];
  }

  private checkCells(columns: Values[], { Id, Cells }: Values): string[] {
    const cells: Values[] = Cells?.results ?? [];
    return cells.flatMap(({ Content }, at) => {
      const { Expression = "", FixedOperator = "" } = columns[at]?.Condition ?? {};
      const doubts = Content ? this.doubtsOf(Content, `${Expression} ${FixedOperator} `) : [];
      return doubts.map((text) => getText("doubtInRow", [Id, text]));
    });
  }

  /** The first row that applies to everything. */
  private findHidingRow(): string[] {
    const rows = [...this.rows];
    const first = rows.findIndex(([, { isFree }]) => isFree);
    return first < 0 || first === rows.length - 1 ? [] : [getText("hidingRow", [rows[first][0]])];
  }

  private doubtsOf(entry: string, head: string): string[] {
    const text = head + entry;
    let doubts = this.known.get(text);
    if (!doubts) {
      doubts = findDoubts(this.table, entry, head);
      this.known.set(text, doubts);
    }
    return doubts;
  }
}

const listOf = (rule: Values | null | undefined, name: string): Values[] => rule?.DecisionTable?.[name]?.results ?? [];

const conditionsOf = (rule?: Values | null) =>
  listOf(rule, "DecisionTableColumns").filter(({ Type }) => Type === DecisionTableColumn.Condition);
