import type Context from "./Context";
import type Filter from "./Filter";

/** A filter or a sorter. */
type Rule = Pick<Partial<Filter>, "sPath" | "sOperator" | "oValue1" | "oValue2" | "aFilters">;

/**
 * Of a record that a list has: the values that the list's filters and sorters go by. Once one of them is another, as after
 * an approval, the record may have left the list or moved in it, and only a row of its own shows that it hasn't.
 */
export default class FilteredValues {
  /** By rule: another search for the same member goes by what the record holds by then. */
  private readonly values = new Map<string, string>();

  constructor(private readonly context: Context) {}

  /** Those that no earlier rule went by. */
  note(rules: readonly Rule[]): void {
    for (const rule of rules.flatMap(partsOf)) {
      const key = keyOf(rule);
      if (!this.values.has(key)) this.values.set(key, this.read(rule));
    }
  }

  /** The record has come through them with what it holds now. */
  confirm(rules: readonly Rule[]): void {
    for (const rule of rules.flatMap(partsOf)) this.values.set(keyOf(rule), this.read(rule));
  }

  areStill(rules: readonly Rule[]): boolean {
    return rules.flatMap(partsOf).every((rule) => {
      const value = this.values.get(keyOf(rule));
      return value === undefined || value === this.read(rule);
    });
  }

  private read({ sPath = "" }: Rule): string {
    return JSON.stringify(this.context.getProperty(sPath)) ?? "";
  }
}

const partsOf = (rule: Rule): Rule[] => (rule.sPath ? [rule] : (rule.aFilters ?? []).flatMap(partsOf));

const keyOf = ({ sPath, sOperator, oValue1, oValue2 }: Rule) => JSON.stringify([sPath, sOperator, oValue1, oValue2]);
