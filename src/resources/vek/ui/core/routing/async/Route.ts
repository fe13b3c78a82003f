/*
 * Carries out a route match whose views load asynchronously: parent routes are started first, the
 * route's own display is chained behind them, and the match is announced once that display is
 * through.
 */
import type { HashArguments } from "../HashPattern";
import type Route from "../Route";
import type { Display } from "../types";

export default {
  async _routeMatched(this: Route, values: HashArguments, before: Promise<unknown> | true = true, nestedRoute?: Route) {
    const isOwnMatch = before === true;
    const router = this._oRouter;
    const navigation = router._iNavigation;
    let sequence = isOwnMatch ? Promise.resolve() : before;
    // The parent's display is what this one waits for, and its result tells where to go. A nesting
    // parent is only watched, not waited for.
    if (this._oParent) sequence = this._oParent._routeMatched(values, sequence);
    else router._watch(this._oNestingParent?._routeMatched(values, sequence, this));

    const options = this._prepareDisplay();
    const placed = this._oTarget
      ? this._oTarget._place(sequence)
      : router._oTargets._display(options.target, values, options.titleTarget, sequence);
    const handler = this._oTarget && router._oTargetHandler;
    const result: Display = (await (handler ? handler._chainNavigation(() => placed) : placed)) ?? {};

    // Listeners that have heard of a later navigation must not be led back by this slow one.
    if (navigation < router._iAnnouncedNavigation || router.bIsDestroyed) return result;
    // Equal numbers pass the check above, so a route and its parents can all announce the same
    // navigation.
    router._iAnnouncedNavigation = navigation;
    this._announce({ values, options, view: result.view, control: result.control, nestedRoute, isOwnMatch });
    return result;
  },
};
