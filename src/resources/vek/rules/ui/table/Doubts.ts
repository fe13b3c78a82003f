import type { Values } from "vek/ui/model/types";
import askLanguage from "../askLanguage";
import type DecisionTable from "../DecisionTable";
import findDoubts from "../findDoubts";
import getText from "../getText";
import library from "../library";
import Band from "./Band";

const { DecisionTableColumn, RuleHitPolicy } = library;

/** Tells what a rule may mean that nobody has meant, though nothing in it is wrong. */
export default class Doubts {
  readonly band = new Band({ type: "Warning" });

  /** Of each text that was checked. After an entry only what has changed is looked at. */
  private readonly known = new Map<string, string[]>();

  constructor(private readonly table: DecisionTable) {}

  /** The language may see the same texts with other eyes by now. */
  forget(): void {
    this.known.clear();
  }

  /** @param rule With its table as one record. */
  check(rule?: Values | null): void {
    const { DecisionTableColumns, DecisionTableRows, HitPolicy } = rule?.DecisionTable ?? {};
    const columns: Values[] = DecisionTableColumns?.results ?? [];
    const rows: Values[] = DecisionTableRows?.results ?? [];
    const conditions = columns.filter(({ Type }) => Type === DecisionTableColumn.Condition);
    const texts = [
      ...conditions.flatMap(({ Condition }) => this.checkHead(Condition?.Expression ?? "")),
      ...(HitPolicy === RuleHitPolicy.FirstMatch ? findHidingRow(conditions, rows) : []),
      ...rows.flatMap((row) => this.checkCells(columns, row)),
    ];
    this.band.setText([...new Set(texts)].join("\n"));
  }

  private checkHead(expression: string): string[] {
    const isJoined = /\b(?:and|or)\b/i.test(expression);
    const isOpen = isJoined && askLanguage(this.table, (language) => language._getGrouping(expression)?.isOpen);
    return isOpen ? [getText("headWithoutBrackets", [expression])] : [];
  }

  private checkCells(columns: Values[], { Id, Cells }: Values): string[] {
    const cells: Values[] = Cells?.results ?? [];
    return cells.flatMap(({ Content }, at) => {
      const { Expression = "", FixedOperator = "" } = columns[at]?.Condition ?? {};
      const doubts = Content ? this.doubtsOf(`${Expression} ${FixedOperator} ${Content}`) : [];
      return doubts.map((text) => getText("doubtInRow", [Id, text]));
    });
  }

  private doubtsOf(text: string): string[] {
    let doubts = this.known.get(text);
    if (!doubts) {
      doubts = findDoubts(this.table, text);
      this.known.set(text, doubts);
    }
    return doubts;
  }
}

/** The first row that applies to everything. */
function findHidingRow(conditions: Values[], rows: Values[]): string[] {
  const isFree = ({ Cells }: Values) => conditions.every((_, at) => !Cells?.results[at]?.Content?.trim());
  const first = rows.findIndex(isFree);
  return first < 0 || first === rows.length - 1 ? [] : [getText("hidingRow", [rows[first].Id])];
}
