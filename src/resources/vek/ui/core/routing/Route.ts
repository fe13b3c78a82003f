/*
 * Holds the patterns of one route, reads arguments out of a hash with them, and writes a hash from
 * arguments. The router asks for a match first and then calls `_routeMatched`, which comes from an
 * asynchronous or a synchronous variant copied onto the instance. The remaining methods prepare
 * the options for a display and tell the callback and the listeners of route and router about it.
 * A route whose options name no target owns one itself, and fills it with options before a
 * display.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import type ManagedObject from "vek/ui/base/ManagedObject";
import eventAccessors from "vek/ui/model/eventAccessors";
import log from "vek.util.log";
import type View from "../mvc/View";
import asyncVariant from "./async/Route";
import HashPattern, { type HashArguments, type HashParameters } from "./HashPattern";
import type Router from "./Router";
import syncVariant from "./sync/Route";
import type Target from "./Target";
import type { MatchParameters, RouteOptions, TargetOptions, VariantOperation } from "./types";

interface Match {
  values: HashArguments;
  options: RouteOptions;
  view?: View;
  control?: ManagedObject;
  nestedRoute?: Route;
  /** The route's own pattern matched, not that of a route below it. */
  isOwnMatch?: boolean;
}

interface Route extends Declared<typeof Route> {
  _oRouter: Router;
  _oConfig: RouteOptions;
  _aPatterns: HashPattern[];
  /** Only where the options name no targets. */
  _oTarget?: Target;
  /**
   * The route that lists this one among its `subroutes`; it adds nothing to the pattern.
   */
  _oParent?: Route;
  /**
   * The route named by `options.parent`, whose pattern goes in front of this one's.
   */
  _oNestingParent?: Route;
  _routeMatched: VariantOperation;
}

/** A pattern of hashes, and what is displayed for them. */
const Route = defineClass("vek.ui.core.routing.Route").extends(
  EventProvider,
  {},
  {
    constructor: function (this: Route, router: Router, options: RouteOptions, parent?: Route) {
      EventProvider.call(this);
      this._oRouter = router;
      this._oConfig = options;
      this._oParent = parent;
      // Looked up just once, so the named route must already be in the router. If it is not, the
      // error is logged and the route goes on without a prefix.
      this._oNestingParent = options.parent ? router.getRoute(options.parent) : undefined;
      if (options.parent && !this._oNestingParent) log.error(`No parent route with '${options.parent}' could be found`);
      const prefix = this._oNestingParent?.getPattern() ?? "";
      // One pattern or a list is accepted. The prefix "orders" and the pattern "{id}" give
      // "orders/{id}"; an empty pattern gives the prefix alone. Without a pattern the list stays
      // empty, so the route matches no hash.
      this._aPatterns = [options.pattern ?? []]
        .flat()
        .map((pattern) => new HashPattern([prefix, pattern].filter(Boolean).join("/")));
      if (!options.target) {
        // It starts with nothing but the mode; `_prepareDisplay` sets its real options.
        this._oTarget = router._oTargets._constructTarget({ _async: router._bAsync });
        this._oTarget._bUseRawViewId = true;
      }
      Object.assign(this, router._bAsync ? asyncVariant : syncVariant);
    },

    ...eventAccessors<"Matched" | "PatternMatched", MatchParameters>({
      Matched: "matched",
      PatternMatched: "patternMatched",
    }),

    getPattern(): string | undefined {
      return this._aPatterns[0]?._sPattern;
    },

    /** The hash that leads here. */
    getURL(parameters?: HashParameters): string {
      // The first pattern is the one that counts, as it is for the prefix of nested routes. A
      // missing required parameter makes this throw.
      return this._aPatterns[0]?.write(parameters) ?? "";
    },

    destroy(): void {
      this._oTarget?.destroy();
      EventProvider.prototype.destroy.call(this);
    },

    _match(hash: string): HashArguments | undefined {
      // A pattern without parameters matches with an empty record, which is truthy and so counts
      // as found.
      return this._aPatterns.map((pattern) => pattern.match(hash)).find(Boolean) ?? undefined;
    },

    /** A route that displays a view itself may use the older names of the options. */
    _convertToTargetOptions(options: RouteOptions): TargetOptions {
      const { view, targetParent, targetControl, targetAggregation, clearTarget } = options;
      const older = {
        viewName: view,
        rootView: targetParent,
        controlId: targetControl,
        controlAggregation: targetAggregation,
        clearControlAggregation: clearTarget,
      };
      // An older name that is not set must not wipe out the newer one. Where both are given, the
      // older wins: `view` "A" with `viewName` "B" displays "A".
      const given = Object.entries(older).filter(([, value]) => value !== undefined);
      return { ...options, ...Object.fromEntries(given) };
    },

    /** Gives the route's options with the router's defaults, which the route's own target gets too. */
    _prepareDisplay(): RouteOptions {
      // The route's own options come last and win. The copy is shallow, so nested objects are
      // shared with the configuration.
      const options = { ...this._oRouter._oConfig, ...this._oConfig };
      if (this._oTarget) this._oTarget._oOptions = this._convertToTargetOptions(options);
      return options;
    },

    _announce({ values, options, view, control, nestedRoute, isOwnMatch }: Match): void {
      const parameters: MatchParameters = {
        name: options.name,
        arguments: values,
        config: options,
        view,
        targetControl: control,
        ...(nestedRoute && { nestedRoute }),
      };
      // The order is fixed: callback, the route's event, the router's event, and then the same
      // pair again for an own match. Note that the callback takes the control before the view.
      options.callback?.(this, values, options, control, view);
      this.fireMatched(parameters);
      this._oRouter.fireRouteMatched(parameters);
      if (!isOwnMatch) return;
      log.info(`The route named '${options.name}' did match with its pattern`);
      this.firePatternMatched(parameters);
      this._oRouter.fireRoutePatternMatched(parameters);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.routing.Route": Route;
  }
}

export default Route;
