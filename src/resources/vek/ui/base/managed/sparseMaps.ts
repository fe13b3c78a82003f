/** A record that most objects leave empty. It is replaced, never changed, so that all empty ones can be one. */
export type SparseMap<Entry> = Readonly<Record<string, Entry>>;

const EMPTY: SparseMap<never> = Object.freeze({});

const sparseMaps = {
  EMPTY,

  /** Looking for a key that is not there takes far longer than recognising the empty map. */
  entryOf: <Entry>(map: SparseMap<Entry>, key: string): Entry | undefined => (map === EMPTY ? undefined : map[key]),

  with<Entry>(map: SparseMap<Entry>, key: string, entry: Entry): SparseMap<Entry> {
    const next: Record<string, Entry> = {};
    for (const other in map) next[other] = map[other];
    next[key] = entry;
    return next;
  },

  without<Entry>(map: SparseMap<Entry>, key: string): SparseMap<Entry> {
    if (!(key in map)) return map;
    const rest = Object.entries(map).filter(([other]) => other !== key);
    return rest.length ? Object.fromEntries(rest) : EMPTY;
  },
};

export default sparseMaps;
