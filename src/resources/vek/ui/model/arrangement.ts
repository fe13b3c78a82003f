import type Filter from "./Filter";
import type { Rows } from "./ListBinding";
import type Sorter from "./Sorter";

/** What entries are sorted and filtered by. */
export interface Arrangement {
  aSorters: Sorter[];
  /** The control's. */
  aFilters: Filter[];
  aApplicationFilters?: Filter[];
}

const arrangement = {
  of: ({ aSorters, aFilters, aApplicationFilters }: Arrangement): Arrangement => ({
    aSorters,
    aFilters,
    aApplicationFilters,
  }),

  /** Whoever sorts or filters gives new lists for it. */
  isSame(one: Arrangement, other: Arrangement): boolean {
    const names = ["aSorters", "aFilters", "aApplicationFilters"] as const;
    return names.every((name) => one[name] === other[name]);
  },

  /** @returns To be asked after each change of what a binding shows: whether that has been sorted or filtered anew. */
  follow(shown?: Arrangement): (shown?: Arrangement) => boolean {
    let former = shown && arrangement.of(shown);
    return (present) => {
      const before = former;
      former = present && arrangement.of(present);
      return !!before && !!former && !arrangement.isSame(before, former);
    };
  },

  /** Whether what a binding shows is still what there was before a sort or a filter. */
  isOutdated: ({ shown, next }: Partial<Rows>): boolean => !!shown && !!next && !arrangement.isSame(shown, next),
};

export default arrangement;
