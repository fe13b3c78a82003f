import type Column from "../Column";
import type Table from "../Table";
import layOutHeader, { type HeaderCell } from "./layOutHeader";

const SELECTOR_WIDTH = "var(--selector)";
/** What a column gets at least whose width depends on the table's. */
const FLEXIBLE_WIDTH = "7rem";

/** The columns as one drawing shows them. A place counts the visible columns, and the check boxes before them. */
export default class ColumnPlan {
  readonly all: Column[];
  readonly columns: Column[];
  readonly header: HeaderCell[][];
  /** The place of the first column: 1 where the rows have check boxes. */
  readonly offset: number;
  /** How many places stay while the others scroll sideways. */
  readonly fixedPlaces: number;
  private readonly templateVersions: number[];
  private readonly groups: HeaderCell[];
  private readonly isEven: boolean;

  constructor(table: Table) {
    this.all = table.getColumns();
    this.isEven = !!table._bEvenColumns;
    this.columns = this.all.filter((column) => column.getVisible());
    this.header = layOutHeader(
      this.all.map((column) => ({
        labelCount: column._getLabels().length,
        spans: String(column.getHeaderSpan()).split(",").map(Number),
        isVisible: column.getVisible(),
      })),
    );
    this.groups = this.header.flat().filter(({ colspan }) => colspan > 1);
    this.offset = this.columns.length && hasSelector(table) ? 1 : 0;
    const fixed = this.all.slice(0, Math.max(table.getFixedColumnCount(), 0));
    this.fixedPlaces = this.offset + fixed.filter((column) => column.getVisible()).length;
    this.templateVersions = this.columns.map((column) => column._iTemplateVersion);
  }

  get placeCount(): number {
    return this.offset + this.columns.length;
  }

  columnAt(place: number): Column | undefined {
    return this.columns[place - this.offset];
  }

  /** Whether the rows made for the other plan serve this one. */
  hasCellsOf(other: ColumnPlan): boolean {
    const isSame = (column: Column, at: number) =>
      column === other.columns[at] && this.templateVersions[at] === other.templateVersions[at];
    return this.columns.length === other.columns.length && this.columns.every(isSame);
  }

  isInGroup(place: number): boolean {
    const at = place - this.offset;
    return this.groups.some(({ start, colspan }) => at >= start && at < start + colspan);
  }

  /** What a cell over these places needs in order to stay in view, and to show where a group begins. */
  edgesOf(place: number, colspan = 1): { class: (string | false)[]; style: Record<string, string | false> } {
    const end = place + colspan;
    const at = place - this.offset;
    const isFixed = end <= this.fixedPlaces;
    const isBorder = this.groups.some(({ start, colspan }) => at === start || at === start + colspan);
    return {
      class: [
        isFixed && "vekUiTableFixed",
        end === this.fixedPlaces && end > this.offset && "vekUiTableFixedLast",
        isBorder && at > 0 && place !== this.fixedPlaces && "vekUiTableGroupStart",
      ],
      style: { "inset-inline-start": isFixed && place > 0 && `var(--fixed, var(--fixed${place}))` },
    };
  }

  /** The width of each place, and the least width of all. Where every column has one, the last takes what is left. */
  getWidths(): { places: string[]; total: string } {
    const widths = this.columns.map((column) => column.getWidth() || "auto");
    const isLength = (width: string) => /^[\d.]+[a-z]+$/i.test(width);
    const least = widths.map((width) => (isLength(width) ? width : FLEXIBLE_WIDTH));
    if (this.isEven) widths.fill("auto");
    if (widths.length && !widths.includes("auto")) widths[widths.length - 1] = "auto";
    const selector = this.offset ? [SELECTOR_WIDTH] : [];
    return { places: [...selector, ...widths], total: `calc(${["0px", ...selector, ...least].join(" + ")})` };
  }
}

function hasSelector(table: Table): boolean {
  const [mode, behavior] = [table.getSelectionMode(), table.getSelectionBehavior()];
  return behavior === "RowSelector" ? mode !== "None" : behavior === "Row" && mode === "MultiToggle";
}
