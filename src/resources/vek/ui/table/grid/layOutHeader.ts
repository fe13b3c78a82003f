export interface HeaderColumn {
  labelCount: number;
  /** By label: over how many columns it reaches, hidden ones included. */
  spans: number[];
  isVisible: boolean;
}

export interface HeaderCell {
  /** Whose label the cell shows, and which; -1 for none. */
  column: number;
  label: number;
  /** Its first place among the visible columns. */
  start: number;
  colspan: number;
  rowspan: number;
  /** It is the column's own header, the one above the rows. */
  isMain: boolean;
}

/** The cells of each level of a header. A column's last label stands lowest, and grows into the free room above it. */
export default function layOutHeader(columns: HeaderColumn[]): HeaderCell[][] {
  const visible = columns.flatMap(({ isVisible }, column) => (isVisible ? column : []));
  const levels = Math.max(1, ...columns.map(({ labelCount }) => labelCount));
  const groups = Array.from({ length: levels - 1 }, (_, level) => groupsOf(columns, levels - level));
  const upper = groups.filter((level) => visible.some((column) => level[column]));
  const rows: HeaderCell[][] = [[], ...upper.map(() => [])];

  for (const [start, column] of visible.entries()) {
    const top = upper.findLastIndex((level) => level[column]) + 1;
    for (const [level, row] of rows.slice(0, top).entries()) {
      const group = upper[level][column];
      if (group && group === upper[level][visible[start - 1]]) row[row.length - 1].colspan++;
      else row.push({ column, label: -1, ...group, start, colspan: 1, rowspan: 1, isMain: false });
    }
    const label = columns[column].labelCount - 1;
    rows[top].push({ column, label, start, colspan: 1, rowspan: rows.length - top, isMain: true });
  }
  return rows;
}

/** By column: the label above it on the level that is so many from the bottom. */
function groupsOf(columns: HeaderColumn[], height: number): ({ column: number; label: number } | undefined)[] {
  const groups = new Array(columns.length);
  for (const [column, { labelCount, spans }] of columns.entries()) {
    const label = labelCount - height;
    if (label >= 0 && !groups[column]) groups.fill({ column, label }, column, column + Math.max(spans[label] || 1, 1));
  }
  return groups;
}
