/** A record that most objects leave empty. It is replaced, never changed, so that all empty ones can be one. */
export type SparseMap<One> = Readonly<Record<string, One>>;

const EMPTY: SparseMap<never> = Object.freeze({});

const sparseMaps = {
  EMPTY,

  /** Looking for a key that is not there takes far longer than recognising the empty map. */
  entryOf: <One>(map: SparseMap<One>, key: string): One | undefined => (map === EMPTY ? undefined : map[key]),

  with<One>(map: SparseMap<One>, key: string, entry: One): SparseMap<One> {
    const next: Record<string, One> = {};
    for (const other in map) next[other] = map[other];
    next[key] = entry;
    return next;
  },

  without<One>(map: SparseMap<One>, key: string): SparseMap<One> {
    if (!(key in map)) return map;
    const rest = Object.entries(map).filter(([other]) => other !== key);
    return rest.length ? Object.fromEntries(rest) : EMPTY;
  },
};

export default sparseMaps;
