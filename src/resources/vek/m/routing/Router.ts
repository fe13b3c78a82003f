/*
 * Ties the hash to the navigation containers: parse notes the open popups, the placed targets
 * queue their views, and fireRoutePatternMatched makes the containers move. Router and Targets
 * share one target handler, which holds that queue.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CoreRouter from "vek/ui/core/routing/Router";
import type CoreTargets from "vek/ui/core/routing/Targets";
import type { TargetsSettings } from "vek/ui/core/routing/Targets";
import leftPopups from "./leftPopups";
import type TargetHandler from "./TargetHandler";
import Targets from "./Targets";
import "../library";

interface Router extends Declared<typeof Router> {}

/** The router for apps whose views are the pages of navigation and split containers. */
const Router = defineClass("vek.m.routing.Router").extends(
  CoreRouter,
  {},
  {
    _createTargets(settings: TargetsSettings): CoreTargets {
      const targets = new Targets(settings);
      this._oTargetHandler = targets.getTargetHandler();
      return targets;
    },

    getTargetHandler(): TargetHandler {
      return (this._oTargets as Targets).getTargetHandler();
    },

    parse(hash: string): void {
      // Has to come before parsing, so that popups opened by the new route don't count as left
      // behind.
      leftPopups.note();
      CoreRouter.prototype.parse.call(this, hash);
    },

    /** By now all views of the route are placed. */
    fireRoutePatternMatched<This>(this: This, parameters?: Record<string, unknown>): This {
      const router = this as Router;
      // The containers are told to move before listeners hear of the match. Without a route
      // target, the last displayed one counts.
      (router._oTargets as Targets)._navigate(router.getRoute(parameters?.name as string)?._oTarget);
      CoreRouter.prototype.fireRoutePatternMatched.call(router, parameters);
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.routing.Router": Router;
  }
}

export default Router;
