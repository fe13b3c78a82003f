import type Element from "vek/ui/core/Element";
import type { PropertyBag } from "vek/ui/fl/changeHandler/Base";
import log from "vek.util.log";

const HEADINGS = ["vek.ui.core.Title", "vek.m.Toolbar", "vek.m.OverflowToolbar"];

/** A simple form's flat list as it was when a change began, read and changed through a tree modifier. */
export default class FlatContent {
  /** The classes that begin a group, and those that begin a group or a row. */
  static readonly HEADINGS = HEADINGS;
  static readonly ROW_STARTS = [...HEADINGS, "vek.m.Label"];
  /** The classes at which the removal of a group stops. */
  static readonly GROUP_ENDS = [...HEADINGS, "vek.m.Title"];

  readonly entries: Element[];

  constructor(
    private readonly form: Element,
    private readonly bag: PropertyBag,
  ) {
    this.entries = bag.modifier.getAggregation(form, "content");
  }

  indexOf(selector: Parameters<PropertyBag["modifier"]["bySelector"]>[0]): number {
    const { modifier, appComponent, view } = this.bag;
    return this.entries.indexOf(modifier.bySelector(selector, appComponent, view) as Element);
  }

  is(index: number, types: string[]): boolean {
    return index in this.entries && types.includes(this.bag.modifier.getControlType(this.entries[index]));
  }

  /** Whether no group and nothing visible is left. */
  isEmptied(): boolean {
    return this.entries.every(
      (entry, index) => !this.is(index, HEADINGS) && !this.bag.modifier.getProperty(entry, "visible"),
    );
  }

  /** A change whose control has gone does nothing, but not in silence. */
  find(selector: Parameters<FlatContent["indexOf"]>[0]): number {
    const index = this.indexOf(selector);
    if (index < 0) this.refuse(`${this.form} has no entry ${JSON.stringify(selector)}; the change was skipped`);
    return index;
  }

  refuse(reason: string): void {
    if (this.bag.mustApply) throw new Error(reason);
    log.error(reason);
  }

  /** The entry at the index and those after it, up to the next of one of the types. */
  stretch(index: number, stopTypes: string[]): Element[] {
    if (index < 0) return [];
    const end = this.entries.findIndex((_, later) => later > index && this.is(later, stopTypes));
    return this.entries.slice(index, end < 0 ? undefined : end);
  }

  /** Where a group goes to become the one of that number. What stands before the first heading stays first. */
  positionOfGroup(groupIndex: number, leavingHeading = -1): number {
    const headings = [...this.entries.keys()].filter((index) => index !== leavingHeading && this.is(index, HEADINGS));
    return headings[this.is(0, HEADINGS) ? groupIndex : Math.max(groupIndex - 1, 0)] ?? this.entries.length;
  }

  setRowVisible(index: number, visible: boolean): void {
    for (const entry of this.stretch(index, [...FlatContent.ROW_STARTS, "vek.m.Title"])) {
      this.bag.modifier.setVisible(entry, visible);
    }
  }

  remove(entry: Element): void {
    this.bag.modifier.removeAggregation(this.form, "content", entry, this.bag.view);
  }

  insert(entry: Element, index: number): void {
    this.bag.modifier.insertAggregation(this.form, "content", entry, index, this.bag.view);
  }

  /**
   * Puts the entries at a position of the list as it was.
   * @param always Also where the order stays, since a drag has left the form's rows in another.
   */
  move(moved: Element[], position: number, always = false): void {
    const stays = (entry: Element) => !moved.includes(entry);
    const order = [
      ...this.entries.slice(0, position).filter(stays),
      ...moved,
      ...this.entries.slice(position).filter(stays),
    ];
    if (!always && order.every((entry, index) => entry === this.entries[index])) return;
    this.bag.modifier.removeAllAggregation(this.form, "content");
    for (const [index, entry] of order.entries()) this.insert(entry, index);
  }
}
