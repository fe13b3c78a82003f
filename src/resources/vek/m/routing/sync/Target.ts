/*
 * Places the view through the core and queues it in the same call, unless the core returned no
 * placement.
 */
import type { Placement } from "vek/ui/core/routing/types";
import type Target from "../Target";

export default {
  _place(this: Target, parent?: Placement, data?: unknown): Placement | undefined {
    const placement: Placement | undefined = this._super._place.call(this, parent, data);
    if (placement) this._addNavigation(placement.oTargetParent, placement.oTargetControl, data);
    return placement;
  },
};
