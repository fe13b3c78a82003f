import type { ValueGetter } from "./FilterProcessor";
import type Sorter from "./Sorter";
import type { Value } from "./types";

let collator: Intl.Collator | undefined;

/** Sorts data that the page holds. */
const SorterProcessor = {
  /** Sorts in place; entries that no sorter tells apart keep their order. Each value is read once. */
  apply<Entry>(entries: Entry[], sorters: Sorter[] | null | undefined, getValue: ValueGetter<Entry>): Entry[] {
    if (!sorters?.length) return entries;
    const rows = entries.map((entry) => ({ entry, values: sorters.map(({ sPath }) => getValue(entry, sPath)) }));
    rows.sort((a, b) => {
      for (let i = 0; i < sorters.length; i++) {
        const order = (sorters[i].fnCompare ?? SorterProcessor.compare)(a.values[i], b.values[i]);
        if (order) return sorters[i].bDescending ? -order : order;
      }
      return 0;
    });
    for (let i = 0; i < rows.length; i++) entries[i] = rows[i].entry;
    return entries;
  },

  /** The order of a sorter without comparator: texts as in a dictionary, missing values last. */
  compare(a: Value, b: Value): number {
    if (a == null || b == null) return Number(a == null) - Number(b == null);
    if (typeof a === "string" && typeof b === "string") {
      collator ??= new Intl.Collator();
      return collator.compare(a, b);
    }
    return a < b ? -1 : a > b ? 1 : 0;
  },
};

export default SorterProcessor;
