/*
 * Turns hashes into displays and navigation into hashes. A reported hash goes to `parse`, which
 * hands it to the first route that matches, or else to the bypassed target and event. `navTo` goes
 * the other way: it merely writes a hash to the shared hash changer, whose event leads back to
 * `parse`. The constructor sets up views, targets and routes in that order, since each builds on
 * the one before; listening starts with `initialize` and ends with `stop`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import EventProvider from "vek/ui/base/EventProvider";
import eventAccessors from "vek/ui/model/eventAccessors";
import log from "vek.util.log";
import HashChanger from "./HashChanger";
import type { HashParameters } from "./HashPattern";
import History from "./History";
import isAsyncRouting from "./isAsyncRouting";
import Route from "./Route";
import type Target from "./Target";
import Targets, { type TargetsSettings } from "./Targets";
import type { MatchParameters, Owner, RouteList, RouteOptions, RouterOptions, TargetOptions } from "./types";
import Views from "./Views";

interface Router extends Declared<typeof Router> {
  _oConfig: RouterOptions;
  /**
   * Kept in the order in which `parse` tries them, which is the order of insertion.
   */
  _oRoutes: Map<string, Route>;
  _oTargets: Targets;
  _oViews: Views;
  _bAsync: boolean;
  _bIsInitialized?: boolean;
  /** Counts the hashes that came. */
  _iNavigation: number;
  /** The latest of them of which the listeners were told. */
  _iAnnouncedNavigation: number;
  /** Of the routers of other libraries. */
  _oTargetHandler?: { _chainNavigation<Result>(step: () => Promise<Result>): Promise<Result> };
  bIsDestroyed?: boolean;
  /** The shared hash changer, whichever that is at the moment. */
  readonly oHashChanger: HashChanger;
}

/** Displays what the hash of the page's address stands for, and changes the hash when the app navigates. */
const Router = defineClass("vek.ui.core.routing.Router").extends(
  EventProvider,
  {},
  {
    constructor: function (
      this: Router,
      routes?: RouteList | null,
      config?: RouterOptions | null,
      owner?: Owner | null,
      targets?: Record<string, TargetOptions> | null,
    ) {
      EventProvider.call(this);
      this._oConfig = config ?? {};
      // Settled once here, then handed to views and targets and read by the routes, so that all of
      // them work in the same mode.
      this._bAsync = isAsyncRouting(config?.async, "Router");
      this._oRoutes = new Map();
      this._iNavigation = 0;
      this._iAnnouncedNavigation = 0;
      this._oViews = new Views({ component: owner ?? undefined, async: this._bAsync });
      this._oViews.attachCreated((event: VekEvent) => {
        const { view, viewOptions } = event.getParameters();
        this.fireViewCreated({ view, viewName: viewOptions.viewName, type: viewOptions.type });
      });
      // `async` is put behind the spread configuration, so the settled mode replaces whatever the
      // configuration says or omits.
      this._oTargets = this._createTargets({
        views: this._oViews,
        config: { ...config, async: this._bAsync },
        targets: targets ?? {},
      });
      this._oTargets.attachTitleChanged((event: VekEvent) => this.fireTitleChanged(event.getParameters()));
      // Must follow the targets: the constructor of a route without a target of its own calls
      // `_constructTarget` on them.
      this._addRoutes(routes ?? []);
      // From now on it follows the hashes.
      History.getInstance();
    },

    ...eventAccessors<"RouteMatched" | "RoutePatternMatched", MatchParameters>({
      RouteMatched: "routeMatched",
      RoutePatternMatched: "routePatternMatched",
    }),
    ...eventAccessors({
      Bypassed: "bypassed",
      ViewCreated: "viewCreated",
      TitleChanged: "titleChanged",
    }),

    addRoute(options: RouteOptions, parent?: Route): void {
      const { name = "", subroutes } = options;
      if (!name) log.error("A name has to be specified for every route");
      if (this._oRoutes.has(name)) log.error(`Route with name ${name} already exists`);
      const route = new Route(this, options, parent);
      // The more specific routes are tried first.
      this._addRoutes(subroutes ?? [], route);
      // The subroutes are in the map by now: a route "orders" with the subroute "detail" gives the
      // order "detail", "orders". From here on, other routes can name this one as their `parent`.
      // An existing name keeps its old place in the order but gets the new route.
      this._oRoutes.set(name, route);
    },

    getRoute(name: string): Route | undefined {
      const route = this._oRoutes.get(name);
      if (!route) log.warning(`Route with name ${name} does not exist`);
      return route;
    },

    getTargets(): Targets {
      return this._oTargets;
    },

    getTarget(name: string): Target | undefined {
      return this._oTargets.getTarget(name);
    },

    getViews(): Views {
      return this._oViews;
    },

    /** Starts following the hash, and displays the present one. */
    initialize<This extends Router>(this: This): This {
      if (this._bIsInitialized) {
        log.warning("Router is already initialized.");
        return this;
      }
      this._bIsInitialized = true;
      // Attached before `init`, because the first `init` reports the present hash at once, and
      // that report is what starts the first `parse`.
      this.oHashChanger.attachEvent("hashChanged", this._onHashChanged, this);
      // False means that the changer was running already and reported nothing, so the present hash
      // has to be parsed by hand.
      if (!this.oHashChanger.init()) this.parse(this.oHashChanger.getHash());
      return this;
    },

    /** The first route whose pattern fits is displayed. */
    parse(hash: string): void {
      // Counted before the search, so a hash that no route fits gets a number too.
      this._iNavigation++;
      for (const route of this._oRoutes.values()) {
        const values = route._match(hash);
        if (!values) continue;
        this._watch(route._routeMatched(values, true));
        return;
      }
      // No route will announce this hash, so it counts as announced right away.
      this._iAnnouncedNavigation = this._iNavigation;
      const target = this._oConfig.bypassed?.target;
      // The warning is for apps that have routes but handle the miss neither with a target nor
      // with a listener.
      if (this._oRoutes.size && !target && !this.hasListeners("bypassed")) {
        log.warning(`No route fits the address "${hash}", and the manifest names no target for that under "bypassed"`);
      }
      const displayed = target && this._oTargets.display(target, { hash });
      // With a promise, the event waits until the target is displayed, and a failure goes to
      // `_watch` instead. Without a target the event is fired immediately.
      if (displayed) this._watch(displayed.then(() => this.fireBypassed({ hash })));
      else this.fireBypassed({ hash });
    },

    getURL(name: string, parameters?: HashParameters): string | undefined {
      return this.getRoute(name)?.getURL(parameters);
    },

    /** With `replace`, the browser's history gets no new entry. */
    navTo<This extends Router>(this: This, name: string, parameters?: HashParameters, replace?: boolean): This {
      const hash = this.getURL(name, parameters);
      // Undefined means an unknown route, for which `getRoute` has logged a warning; the hash then
      // stays as it is. An empty string is a valid hash, hence no test for truthiness.
      if (hash !== undefined) this.oHashChanger[replace ? "replaceHash" : "setHash"](hash);
      return this;
    },

    stop<This extends Router>(this: This): This {
      // Function and listener must be the same as in `initialize`. A hash changer that replaces
      // another takes over its listeners, so detaching from the current one works. The changer
      // itself keeps running for others.
      this.oHashChanger.detachEvent("hashChanged", this._onHashChanged, this);
      this._bIsInitialized = false;
      return this;
    },

    destroy(): void {
      // Comes first, so that no hash reaches a router whose routes and targets are going away.
      this.stop();
      for (const route of this._oRoutes.values()) route.destroy();
      this._oRoutes.clear();
      this._oTargets.destroy();
      this._oViews.destroy();
      this.bIsDestroyed = true;
      EventProvider.prototype.destroy.call(this);
    },

    // Called from within the constructor: an override finds `_oViews` and `_bAsync` set, but no
    // routes yet.
    _createTargets(settings: TargetsSettings): Targets {
      return new Targets(settings);
    },

    _addRoutes(routes: RouteList, parent?: Route): void {
      // A record such as { home: { pattern: "" } } becomes a list whose entry has the name "home".
      // A `name` inside the options beats the key.
      const list = Array.isArray(routes) ? routes : Object.entries(routes).map(([name, route]) => ({ name, ...route }));
      for (const options of list) this.addRoute(options, parent);
    },

    _onHashChanged(event: VekEvent): void {
      this.parse(event.getParameter("newHash"));
    },

    /** Nobody waits for a navigation that the address began. Why the view fails to load, it has logged by itself. */
    _watch(navigation: unknown): void {
      // What is no promise has nothing left to fail later.
      if (!(navigation instanceof Promise)) return;
      navigation.catch((failure) => {
        // Thrown inside the handler, a real error surfaces as an unhandled rejection instead of
        // vanishing. Any other failure is read as a record with the name of the target.
        if (failure instanceof Error) throw failure;
        log.error(`The target ${failure.name} could not be displayed`, undefined, "vek.ui.core.routing.Router");
      });
    },
  },
);

// A getter, so that routers made earlier also reach a changer that is put in place later. Reading
// it creates the shared changer if there is none.
Object.defineProperty(Router.prototype, "oHashChanger", { get: () => HashChanger.getInstance() });

declare global {
  interface VekTypes {
    "vek.ui.core.routing.Router": Router;
  }
}

export default Router;
