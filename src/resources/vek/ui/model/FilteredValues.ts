import type Context from "./Context";
import type Filter from "./Filter";

/**
 * Of a record that a list has: the values that the list's filters go by. Once one of them is another, as after an approval,
 * the record may have left the list, and only a row of its own shows that it hasn't.
 */
export default class FilteredValues {
  /** By filter: another search for the same member goes by what the record holds by then. */
  private readonly values = new Map<string, string>();

  constructor(private readonly context: Context) {}

  /** Those that no earlier filter went by. */
  note(filters: readonly Filter[]): void {
    for (const filter of filters.flatMap(partsOf)) {
      const key = keyOf(filter);
      if (!this.values.has(key)) this.values.set(key, this.read(filter));
    }
  }

  /** The record has come through the filters with what it holds now. */
  confirm(filters: readonly Filter[]): void {
    for (const filter of filters.flatMap(partsOf)) this.values.set(keyOf(filter), this.read(filter));
  }

  areStill(filters: readonly Filter[]): boolean {
    return filters.flatMap(partsOf).every((filter) => {
      const value = this.values.get(keyOf(filter));
      return value === undefined || value === this.read(filter);
    });
  }

  private read({ sPath = "" }: Filter): string {
    return JSON.stringify(this.context.getProperty(sPath)) ?? "";
  }
}

const partsOf = (filter: Filter): Filter[] => (filter.sPath ? [filter] : (filter.aFilters ?? []).flatMap(partsOf));

const keyOf = ({ sPath, sOperator, oValue1, oValue2 }: Filter) => JSON.stringify([sPath, sOperator, oValue1, oValue2]);
