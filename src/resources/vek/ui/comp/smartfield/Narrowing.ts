import Filter from "vek/ui/model/Filter";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { Link, ValueList } from "../metadata/valueListOf";
import siblings from "./siblings";

/** The record's values by which a field's value list goes. */
export default class Narrowing {
  private readonly names: string[];
  /** They tell of changes. */
  private bindings: PropertyBinding[] = [];

  constructor(
    { links }: ValueList,
    private readonly binding: PropertyBinding,
    private readonly onChange: () => void,
  ) {
    this.names = links.filter(({ narrows }) => narrows).map(({ name }) => name);
    this.followRecord();
  }

  /** An empty value leaves the choice open. */
  filterFor({ name, path }: Link): Filter | undefined {
    const value = siblings.read(siblings.placeOf(this.binding), name);
    return value === undefined || value === null || value === "" ? undefined : new Filter(path, "EQ", value);
  }

  /** Another record is no change. */
  followRecord(): void {
    this.end();
    const { model, path, context } = siblings.placeOf(this.binding);
    this.bindings = this.names.map((name) => model.bindProperty(siblings.pathOf(path, name), context));
    for (const binding of this.bindings) binding.attachChange(this.onChange);
  }

  end(): void {
    for (const binding of this.bindings) binding.detachChange(this.onChange);
    this.bindings = [];
  }
}
