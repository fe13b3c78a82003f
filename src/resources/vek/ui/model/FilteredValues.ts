import type Context from "./Context";
import type Filter from "./Filter";

/**
 * Of a record that a list has: the values that the list's filters go by. Once one of them is another, as after an approval,
 * the record may have left the list, and only a row of its own shows that it hasn't.
 */
export default class FilteredValues {
  private readonly values = new Map<string, string>();

  constructor(private readonly context: Context) {}

  /** Those that no earlier filter went by. */
  note(filters: readonly Filter[]): void {
    for (const path of filters.flatMap(pathsOf)) if (!this.values.has(path)) this.values.set(path, this.read(path));
  }

  /** The record has come through the filters with what it holds now. */
  confirm(filters: readonly Filter[]): void {
    for (const path of filters.flatMap(pathsOf)) this.values.set(path, this.read(path));
  }

  areStill(filters: readonly Filter[]): boolean {
    const isStill = (path: string) => !this.values.has(path) || this.values.get(path) === this.read(path);
    return filters.flatMap(pathsOf).every(isStill);
  }

  private read(path: string): string {
    return JSON.stringify(this.context.getProperty(path));
  }
}

const pathsOf = ({ sPath, aFilters = [] }: Filter): string[] => (sPath ? [sPath] : aFilters.flatMap(pathsOf));
