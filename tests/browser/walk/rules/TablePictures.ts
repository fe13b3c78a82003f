import cellOf from "vek/rules/ui/table/cellOf";
import type RuleSession from "vek/rules/ui/table/RuleSession";
import type Rules from "../../../../server/odata/services/rules/index.js";

/** The head of the column that names the rows. */
export const NAMES = "names";

/** What a decision table looks like. */
export interface Picture {
  heads: string[];
  rows: {
    /** Empty for a row that nobody has named. */
    name: string;
    /** Of the row at the service. It stays the same one while others come and go. */
    origin?: number;
    texts: string[];
    /** The keys of the cells, on a page. */
    cells: string[];
  }[];
}

// biome-ignore lint/suspicious/noExplicitAny: records of a service.
type Records = any[];

/** The table of one rule, as its service holds it and as pages show it. */
export default class TablePictures {
  /** By its marks, past ones too: so a page's rows are known again at the service. */
  private readonly origins = new Map<string, number>();
  private count = 0;

  constructor(private readonly service: Rules) {
    const [first] = this.of("DecisionTableColumnConditions");
    first.Expression = NAMES;
    const { heads } = this.ofService();
    for (const cell of this.of("DecisionTableRowCells"))
      cell.Content = cell.ColId === first.Id ? `row${cell.RowId}` : `old@row${cell.RowId}.${heads[cell.ColId - 1]}`;
    this.note();
  }

  /** To be called whenever the service may have changed. */
  note(): void {
    for (const row of this.of("DecisionTableRows")) {
      // A member of the record, which the service copies when it takes a change back.
      row.origin ??= ++this.count;
      this.origins.set(this.markOf(row), row.origin);
    }
  }

  isThere(origin?: number): boolean {
    return this.of("DecisionTableRows").some((row) => row.origin === origin);
  }

  ofService(): Picture {
    const byNumber = (list: Records, name: string) => list.sort((one, other) => one[name] - other[name]);
    const heads = byNumber(
      [...this.of("DecisionTableColumnConditions"), ...this.of("DecisionTableColumnResults")],
      "Id",
    ).map(({ Expression, DataObjectAttributeName }) => Expression ?? DataObjectAttributeName);
    const cells = byNumber(this.of("DecisionTableRowCells"), "ColId");
    const rows = byNumber(this.of("DecisionTableRows"), "Id").map(({ Id, origin }) => {
      const own = cells.filter(({ RowId }) => RowId === Id);
      const texts: string[] = heads.map((_, at) => own.find(({ ColId }) => ColId === at + 1)?.Content ?? "");
      return { name: texts[heads.indexOf(NAMES)], origin, texts, cells: [] };
    });
    return { heads, rows };
  }

  ofPage({ context, model }: RuleSession): Picture {
    const listed = (name: string): string[] => context.getProperty(`DecisionTable/${name}`) ?? [];
    const read = (path: string) => model.getProperty(`/${path}`);
    const heads = listed("DecisionTableColumns").map(
      (key) => read(`${key}/Condition/Expression`) ?? read(`${key}/Result/DataObjectAttributeName`),
    );
    const rows = listed("DecisionTableRows").map((key) => {
      const cells = heads.map((_, at) => cellOf(model, key, at + 1) ?? "");
      const texts = cells.map((cell) => (cell && read(`${cell}/Content`)) || "");
      return { name: texts[heads.indexOf(NAMES)], origin: this.origins.get(read(key)?.__metadata.etag), texts, cells };
    });
    return { heads, rows };
  }

  /** Names a cell for as long as its row is there. */
  placeOf({ name, origin }: Picture["rows"][number], head: string): string {
    return `${name || `#${origin}`}/${head}`;
  }

  private markOf(row: object): string {
    return this.service.etagOf("DecisionTableRows", row) as string;
  }

  private of(set: string): Records {
    return this.service.sets[set].filter(({ RuleId }: { RuleId: string }) => RuleId === "shipping");
  }
}
