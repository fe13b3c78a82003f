import type Element from "vek/ui/core/Element";
import Base, { type ChangeHandler } from "./Base";

/** Shows a stashed control, and puts it at an index if the change names an aggregation. */
export default {
  ...Base,

  applyChange(change, stashed, { modifier }): void {
    const { parentAggregationName, index } = change.getContent();
    const control = modifier.setStashed(stashed, false);
    const parent = control.getParent() as Element | null;
    if (!parent || !parentAggregationName) return;
    Base.checkFits(control, parent, parentAggregationName);
    modifier.removeAggregation(parent, parentAggregationName, control);
    modifier.insertAggregation(parent, parentAggregationName, control, index);
  },
} satisfies ChangeHandler;
