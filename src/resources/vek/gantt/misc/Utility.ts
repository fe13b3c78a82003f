import type { DataSetEntry, Datum, RowInfo } from "../drawingRecords";

/** Of several on one element, the first counts. */
const SIZE_FACTORS = new Map([
  ["vekUiSizeCondensed", 0.78],
  ["vekUiSizeCompact", 1],
  ["vekUiSizeCozy", 1.5],
]);

type Uid = string | null | undefined;
type GiveUid = (record: Datum, uid: string) => void;

const writeUid: GiveUid = (record, uid) => {
  record.uid = uid;
};

/**
 * Uids name what a chart draws: "PATH:R1|R2|SCHEME:main[0]" is the first line of the row R2 under R1, and with
 * "|DATA:task[7]" after it, it is the datum 7 among that row's tasks.
 */
const Utility = {
  /** The value, if it is of the default's kind. */
  assign: <Value>(value: unknown, fallback: Value): Value =>
    value !== null && typeof value === typeof fallback ? (value as Value) : fallback,

  /** Fills what the settings lack from the defaults, in place. */
  assignDeep<Settings>(settings: Settings | null | undefined, defaults: unknown): Settings | null {
    if (!settings || !defaults) return settings || (defaults as Settings) || null;
    if (typeof settings !== "object" || typeof defaults !== "object") return settings;
    const fields = settings as Record<string, unknown>;
    for (const [key, fallback] of Object.entries(defaults)) {
      if (key === "__proto__" || fields[key] === false) continue;
      fields[key] = fields[key] ? Utility.assignDeep(fields[key], fallback) : fallback;
    }
    return settings;
  },

  /** Names the rows, their objects and their shape data, by default in their field `uid`. */
  generateRowUid(
    rows: RowInfo[],
    _objectTypes?: unknown,
    shapeDataNames?: readonly string[],
    prefix?: string,
    give = writeUid,
  ): void {
    for (const row of rows) {
      const path = [...(prefix ? [prefix] : ancestorIds(row)), row.id].join("|");
      row.uid = `PATH:${path}|SCHEME:${row.chartScheme ?? ""}[${row.index ?? 0}]`;
      give(row.data, row.uid);
      for (const name of shapeDataNames ?? []) nameData(row.data[name], `${row.uid}|DATA:${name}`, give);
    }
  },

  generateUidByShapeDataName(data: Datum[], shapeDataName = "relationship", give = writeUid): void {
    nameData(data, `|DATA:${shapeDataName}`, give);
  },

  getChartSchemeByShapeUid: (uid: Uid): string => nameAfter(uid, "|SCHEME:") ?? "",

  getShapeDataNameByUid: (uid: Uid): string | undefined => nameAfter(uid, "|DATA:"),

  /** The row's path, or else its path with scheme and line. */
  getObjectIdByUid(uid: Uid, pathOnly?: boolean): string | undefined {
    const start = uid?.indexOf("PATH:") ?? -1;
    const end = uid?.indexOf(pathOnly ? "|SCHEME:" : "|DATA:") ?? -1;
    return (start >= 0 && end >= 0 && uid?.slice(start + "PATH:".length, end)) || undefined;
  },

  /** Enters rows under their paths, which are ids joined by dots. */
  generateObjectPathToObjectMap(
    entries: readonly (RowInfo | DataSetEntry)[] | Record<string, RowInfo | DataSetEntry>,
    map: Record<string, RowInfo>,
    parentPath?: string | null,
  ): void {
    for (const entry of Object.values(entries)) {
      const row = (entry as DataSetEntry).objectInfoRef ?? (entry as RowInfo);
      const path = parentPath ? `${parentPath}.${row.data.id}` : String(row.data.id);
      map[path] = row;
      if (row.children) Utility.generateObjectPathToObjectMap(row.children, map, path);
    }
  },

  /** Sizes are given for the compact density. */
  scaleByVekUiSize: (sizeClass: string | null | undefined, size: number): number =>
    size * (SIZE_FACTORS.get(sizeClass ?? "") ?? 1),

  /** The density of a drawn control, or of the page. */
  findVekUiSizeClass(control?: { getDomRef(): Element | null } | null): string | undefined {
    const names = [...SIZE_FACTORS.keys()];
    const holder = (control ? control.getDomRef() : document.body)?.closest(names.map((name) => `.${name}`).join());
    return names.find((name) => holder?.classList.contains(name));
  },

  floatEqual: (a: number, b: number): boolean => Math.abs(a - b) < 0.0001,

  /** Ideographs count twice. */
  calculateStringLength: (text: string): number => text.length + (text.match(/[\u4e00-\u9fff]/g)?.length ?? 0),
};

function ancestorIds({ bindingObj, rowIndex }: RowInfo): unknown[] {
  const ids = [];
  for (let node = bindingObj?.findNode?.(rowIndex); node?.parent && node.level > 0; node = node.parent) {
    ids.unshift(node.parent.context?.getObject()?.id);
  }
  return ids;
}

function nameData(data: unknown, prefix: string, give: GiveUid): void {
  const records = (Array.isArray(data) ? data : [data]) as (Datum | undefined)[];
  let taken: Set<string> | undefined;
  for (const [position, datum] of records.entries()) {
    if (!datum || typeof datum !== "object") continue;
    if (datum.id === undefined || datum.id === null) {
      // One that has come in front must not pass for the one that was there before.
      taken ??= new Set(records.map((one) => String(one?.id)));
      let id = position;
      while (taken.has(String(id))) id++;
      taken.add(String(id));
      datum.id = id;
    }
    give(datum, `${prefix}[${datum.id}]`);
  }
}

function nameAfter(uid: Uid, marker: string): string | undefined {
  const start = uid?.indexOf(marker) ?? -1;
  const rest = start < 0 ? undefined : uid?.slice(start + marker.length);
  return rest ? rest.split("[", 1)[0] : undefined;
}

export default Utility;
