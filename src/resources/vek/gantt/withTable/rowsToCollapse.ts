/** A visible row of a tree. */
export interface TreeRow {
  level: number;
  isExpanded: boolean;
  type: unknown;
}

/**
 * The open rows that a hierarchy does not want open, the lowest first: collapsing in that order keeps the indices valid.
 * @param levels For each depth from the top, the types whose rows stay open.
 */
export default function rowsToCollapse(rows: TreeRow[], levels: unknown[][]): number[] {
  const isUnwanted = ({ level, isExpanded, type }: TreeRow) => isExpanded && !levels[level]?.includes(type);
  return rows.flatMap((row, index) => (isUnwanted(row) ? index : [])).reverse();
}
