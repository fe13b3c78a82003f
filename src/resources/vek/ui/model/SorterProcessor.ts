import Configuration from "vek/ui/core/Configuration";
import type { ValueGetter } from "./FilterProcessor";
import type Sorter from "./Sorter";
import type { Value } from "./types";

let language = "";
let collator: Intl.Collator | undefined;

/** Sorts data that the page holds. */
const SorterProcessor = {
  /** Sorts in place; entries that no sorter tells apart keep their order. Each value is read once. */
  apply<One>(entries: One[], sorters: Sorter[] | null | undefined, getValue: ValueGetter<One>): One[] {
    if (!sorters?.length) return entries;
    followLanguage();
    const rows = entries.map((entry) => ({ entry, values: sorters.map(({ sPath }) => getValue(entry, sPath)) }));
    for (const [at, { fnCompare }] of sorters.entries()) {
      const areNumbers = !fnCompare && areTypedNumbers(rows.map(({ values }) => values[at]));
      if (areNumbers) for (const { values } of rows) values[at] = isMissing(values[at]) ? null : Number(values[at]);
    }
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

/** The page's, which may be another one than the browser's. */
function followLanguage(): void {
  const current = Configuration.current.getLanguageTag();
  if (language === current) return;
  language = current;
  collator = new Intl.Collator(current);
}

const isMissing = (value: Value): boolean => value == null || value === "";

/** Fields without a type give a model the texts that users type, beside the numbers that it had. */
function areTypedNumbers(values: Value[]): boolean {
  let isPlain = true;
  let hasNumber = false;
  let hasText = false;
  for (const value of values) {
    if (isMissing(value)) continue;
    const number = typeof value === "string" ? Number(value) : Number.NaN;
    if (typeof value === "number") hasNumber = true;
    else if (Number.isNaN(number)) return false;
    else hasText = true;
    // Codes such as "0010" are texts.
    isPlain &&= typeof value === "number" || String(number) === value;
  }
  return hasText && (hasNumber || isPlain);
}

export default SorterProcessor;
