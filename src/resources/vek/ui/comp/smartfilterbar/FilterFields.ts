import SelectionVariant, { type Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import Filter from "vek/ui/model/Filter";
import FilterField, { type Bar } from "./FilterField";
import type { Filterable } from "./filterableProperties";
import ranges from "./ranges";

/** The fields of a filter bar, and which of them it shows. A field that filters is always shown. */
export default class FilterFields {
  readonly all: FilterField[] = [];
  /** By name, like the next. */
  private chosen = new Set<string>();
  /** Shown as long as nobody has said which fields are. */
  private standard = new Set<string>();
  private isArranged = false;

  /** In place of those that were here, which keep their conditions. */
  renew(found: Filterable[], bar: Bar): void {
    const former = new Map(this.all.splice(0).map((field) => [field.name, field]));
    for (const field of former.values()) field.destroy();
    this.standard = new Set(found.filter(({ isShown }) => isShown).map(({ property }) => property.name));
    for (const { property, isMandatory, defaultValue } of found) {
      const field = new FilterField(property, isMandatory, bar);
      const old = former.get(field.name);
      if (old) field.setRanges(old.appliedRanges);
      else if (typeof defaultValue === "string") field.setRanges([ranges.of("EQ", defaultValue)]);
      field.apply();
      if (old) field.setRanges(old.ranges);
      if (field.ranges.length) this.show(field.name);
      this.all.push(field);
    }
  }

  get shown(): FilterField[] {
    const isShown = ({ name }: FilterField) => this.chosen.has(name) || (!this.isArranged && this.standard.has(name));
    return this.all.filter((field) => field.isMandatory || isShown(field));
  }

  get filled(): FilterField[] {
    return this.all.filter((field) => field.ranges.length);
  }

  /** Those whose conditions are applied. */
  get filtering(): FilterField[] {
    return this.all.filter((field) => field.appliedRanges.length);
  }

  /** The first that holds a text which is no condition. */
  get refused(): FilterField | undefined {
    return this.shown.find((field) => field.isRefused);
  }

  /** Whether the fields show the conditions that filter. */
  get areApplied(): boolean {
    return this.all.every((field) => JSON.stringify(field.ranges) === JSON.stringify(field.appliedRanges));
  }

  show(name: string): void {
    this.chosen.add(name);
  }

  /** The others lose their conditions. */
  showOnly(names: string[]): void {
    this.isArranged = true;
    this.chosen = new Set(names);
    const { shown } = this;
    for (const field of this.all) if (!shown.includes(field)) field.setRanges([]);
  }

  /** From now on, the conditions filter. */
  apply(): void {
    for (const field of this.all) field.apply();
  }

  /** One group, with a filter for each field whose conditions are applied. */
  toFilters(): Filter[] {
    const filters = this.filtering.map((field) => field.getFilter());
    return filters.length ? [new Filter(filters, true)] : [];
  }

  /** @param which The conditions as the fields show them, or as they filter. */
  toSelection(which: "ranges" | "appliedRanges"): SelectionVariant {
    const selection = new SelectionVariant();
    for (const field of this.all) if (field[which].length) selection.massAddSelectOption(field.name, field[which]);
    return selection;
  }

  canTake(name: string, range: Range): boolean {
    return this.all.some((field) => field.name === name && ranges.isUsable(range, field.description));
  }

  /** Fields that the selection doesn't name keep their conditions. */
  take(selection: SelectionVariant): void {
    for (const field of this.all) {
      const given = selection.getValue(field.name);
      if (!given) continue;
      field.setRanges(given);
      this.show(field.name);
    }
  }

  /** What one field filters by can narrow the value lists of others. */
  followLists(): void {
    for (const field of this.all) field.followList();
  }

  clear(): void {
    for (const field of this.all) field.setRanges([]);
  }
}
