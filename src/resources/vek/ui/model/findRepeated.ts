/** The rows of the records that have several, as happens where others insert some while pages are read. */
export default function findRepeated<Row>(rows: Iterable<Row>, recordOf: (row: Row) => unknown): Map<unknown, Row[]> {
  const byRecord = new Map<unknown, Row[]>();
  for (const row of rows) {
    const record = recordOf(row);
    const known = record ? byRecord.get(record) : undefined;
    if (known) known.push(row);
    else if (record) byRecord.set(record, [row]);
  }
  return new Map([...byRecord].filter(([, found]) => found.length > 1));
}
