/*
 * Offers a modifier with the same methods as the plain one, whose changing calls also push an
 * inverse onto one shared list. Reads come unchanged from the spread modifier. `takeBack` empties
 * the list and runs the inverses newest first, since an older one counts on the state that the
 * newer ones restore.
 */
import type Element from "vek/ui/core/Element";
import log from "vek.util.log";
import modifier from "./JsControlTreeModifier";
import releasedBindings from "./releasedBindings";

/** Notes how to take back what change handlers do through its modifier. */
export default class ModifierRecorder {
  private inverses: (() => void)[] = [];

  readonly modifier: typeof modifier = {
    ...modifier,

    setProperty: (control, name, value) =>
      this.changeProperty(control, name, () => modifier.setProperty(control, name, value)),

    setPropertyBinding: (control, name, binding) =>
      this.changeProperty(control, name, () => modifier.setPropertyBinding(control, name, binding)),

    setVisible: (control, visible) => this.modifier.setProperty(control, "visible", visible),

    // The plain `setStashed` sets `visible` on its own, past this recorder, so both properties are
    // noted here.
    setStashed: (given, stashed) => {
      const [former, visible] = ["stashed", "visible"].map((name) => modifier.getProperty(given, name) as boolean);
      let control = given;
      const rebind = releasedBindings.record(() => {
        control = modifier.setStashed(given, stashed);
      });
      this.inverses.push(() => {
        // Visibility comes second because `setStashed` overwrites it: a control that was unstashed
        // but hidden would otherwise come back visible. Bindings follow last, as setting a
        // property releases them.
        modifier.setVisible(modifier.setStashed(control, former), visible);
        rebind();
      });
      return control;
    },

    createControl: (...given) => this.own(modifier.createControl(...given)),

    cloneControl: (...given) => this.own(modifier.cloneControl(...given)),

    insertAggregation: (parent, name, child, index) =>
      this.changeChildren(parent, name, () => modifier.insertAggregation(parent, name, child, index)),

    removeAggregation: (parent, name, child) =>
      this.changeChildren(parent, name, () => modifier.removeAggregation(parent, name, child)),

    removeAllAggregation: (parent, name) =>
      this.changeChildren(parent, name, () => modifier.removeAllAggregation(parent, name)),
  };

  takeBack(): void {
    for (const inverse of this.inverses.splice(0).reverse()) {
      try {
        inverse();
      } catch (error) {
        // The app may have taken the control away, and the others are still to come back.
        log.warning("A part of a change could not be taken back", String(error));
      }
    }
  }

  private own(control: Element): Element {
    // An insertion is noted after the creation, so the control has left its parent again before
    // this destroys it.
    this.inverses.push(() => control.bIsDestroyed || control.destroy());
    return control;
  }

  private changeProperty(control: Element, name: string, change: () => void): void {
    const former = modifier.getProperty(control, name);
    const rebind = releasedBindings.record(change);
    this.inverses.push(() => {
      modifier.setProperty(control, name, former);
      rebind();
    });
  }

  private changeChildren(parent: Element, name: string, change: () => void): void {
    // A single aggregation gives one element or null, which become a list of one or none.
    const childrenOf = () => [modifier.getAggregation<Element | Element[] | null>(parent, name) ?? []].flat();
    const former = childrenOf();
    change();
    this.inverses.push(() => {
      const current = childrenOf();
      for (const child of current) if (!former.includes(child)) modifier.removeAggregation(parent, name, child);
      for (const [index, child] of former.entries()) {
        // Ascending indexes put the missing children back in place. Moving A to the end of [A, B,
        // C] notes a removal and an insertion: taking back the latter gives [B, C], and the former
        // then inserts A at 0.
        if (!current.includes(child)) modifier.insertAggregation(parent, name, child, index);
      }
    });
  }
}
