/*
 * Carries out a route match in one go: parents first, then the route's own display, then the
 * announcement, which comes even when nothing was placed.
 */
import type { HashArguments } from "../HashPattern";
import type Route from "../Route";
import type { Placement } from "../types";

export default {
  _routeMatched(this: Route, values: HashArguments, isOwnMatch?: boolean, nestedRoute?: Route): Placement | undefined {
    const parent = this._oParent?._routeMatched(values);
    if (!this._oParent) this._oNestingParent?._routeMatched(values, false, this);
    const options = this._prepareDisplay();

    // A route with a target of its own is checked against its parent's placement without logging;
    // a failed check leaves this undefined.
    let placement: Placement | undefined;
    if (!this._oTarget) this._oRouter._oTargets._display(options.target, values, options.titleTarget);
    else if (this._oTarget._isValid(parent, false)) placement = this._oTarget._place(parent);

    const { oTargetParent: view, oTargetControl: control } = placement ?? {};
    this._announce({ values, options, view, control, nestedRoute, isOwnMatch });
    return placement;
  },
};
