/*
 * Searches a tree of controls breadth first for page headers, lets a HeaderAdapter take over title
 * and back button, and reports the result for one view by an event. A search starts in traverse,
 * which empties the cache and the listener table, or later in a handler that an earlier search
 * attached. The cache, the table, the current view ids and the search flag belong to the module,
 * so all callers share them and a new traverse replaces the results of the one before.
 */
import defineClass from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import EventProvider, { type Handler } from "vek/ui/base/EventProvider";
import type ManagedObject from "vek/ui/base/ManagedObject";
import BaseObject from "vek/ui/base/Object";
import type ComponentContainer from "vek/ui/core/ComponentContainer";
import Device from "vek/ui/Device";
import type { AdaptationResult, AdaptOptions, TitleInfo } from "./adapter/adaptation";
import HeaderAdapter from "./adapter/HeaderAdapter";
import isA from "./adapter/isA";
import type Bar from "./Bar";
import type NavContainer from "./NavContainer";
import type Page from "./Page";

interface Nuvra20Adapter extends BaseObject {}

type Node = ManagedObject;
type Cached = Partial<AdaptationResult>;

/**
 * One step of the search that is still to be done. Options travel with the entry, so that a find
 * in one branch need not affect the others.
 */
interface Visit {
  oNode: Node | null | undefined;
  oAdaptOptions: AdaptOptions;
  /** The views that show the node, outermost first. A view is a child of a navigation container. */
  aViewIds?: string[];
}

const VIEW_CHANGE = "adaptedViewChange";
const eventProvider = new EventProvider();

/** What was found since the last `traverse`, by view id. */
let cache = new Map<string, Cached>();
/**
 * Keys join a node's id with the name of an event or aggregation. They keep a node that is visited
 * again from getting the same handler twice.
 */
let listeners = new Map<string, unknown>();
/** Those of the node that is being looked at. */
let viewIds: string[] = [];
/**
 * Set while a search runs, so that events caused by the adaptation itself do not start another one
 * through searchLater, which would overwrite the view ids in use.
 */
let isSearching = false;

const operations = {
  // The start has no view ids, so the report goes to the first view that the search enters.
  traverse(start: Node, options: AdaptOptions): void {
    cache = new Map();
    listeners = new Map();
    this._doBFS([{ oNode: start, oAdaptOptions: options }]);
  },

  attachViewChange(handler: Handler, listener?: object): void {
    eventProvider.attachEvent(VIEW_CHANGE, handler, listener);
  },

  detachViewChange(handler: Handler, listener?: object): void {
    eventProvider.detachEvent(VIEW_CHANGE, handler, listener);
  },

  /** Reports one view at its end: the one that it was started in, or else the first that it has entered. */
  _doBFS(entries: Visit[]): void {
    let queue = [...entries];
    const [startId] = queue[0]?.aViewIds ?? [];
    // A later search already knows its views and reports the outermost. Otherwise this stays
    // undefined until a view is entered, and without one nothing is reported.
    let report: [string, AdaptOptions] | undefined = startId ? [startId, queue[0].oAdaptOptions] : undefined;
    isSearching = true;
    try {
      // An entry without a node ends the loop too. If it came with view ids, the report still
      // follows, for instance when a page has lost its header.
      for (let entry = queue.shift(); entry?.oNode; entry = queue.shift()) {
        const node = entry.oNode;
        const options = this._applyRules(entry.oAdaptOptions, node);
        // Either condition ends the whole search, not just this branch. An undefined depth is not
        // less than or equal to 0 and so sets no limit.
        if (!this._isAdaptationRequired(options) || (options.iSearchDepth as number) <= 0) break;
        // Has to come before the node is processed: the header results and the handlers for later
        // are both tied to these ids.
        viewIds = enter(entry.aViewIds ?? [], node);
        if (isView(node)) report ??= [node.getId(), options];

        const result = this._processNode(node, options);
        // A page lists its header before its content, so the content is still waiting in the queue
        // when the header's result is known.
        if (HeaderAdapter._isAdaptableHeader(node)) queue = spareRestOfPage(queue, node, result);
        const iSearchDepth = this._updateSearchDepth(options.iSearchDepth, node);
        // Children are searched just for what this node has not given.
        const oAdaptOptions = { ...without(options, result), iSearchDepth };
        queue.push(...this._getNodeChildren(node).map((oNode) => ({ oNode, oAdaptOptions, aViewIds: viewIds })));
      }
    } finally {
      // Done even if an adaptation throws, as a flag left on would make searchLater ignore every
      // later event.
      viewIds = [];
      isSearching = false;
    }
    // Fired after the flag is cleared, so that a handler of the event may start a search of its
    // own.
    if (report) this._fireViewChange(...report);
  },

  _applyRules(options: AdaptOptions, node: Node): AdaptOptions {
    const { bMoveTitle, bHideBackButton } = options;
    const { phone } = Device.system;
    // Off the phone, a title in a split container stays where it is, and a back button option of
    // true is narrowed to "initialPage". On the phone both options pass unchanged.
    if (isA(node.getParent(), "vek.m.SplitContainer")) {
      const hides = bHideBackButton && !phone ? "initialPage" : bHideBackButton;
      return { ...options, bMoveTitle: bMoveTitle && phone, bHideBackButton: hides };
    }
    if (isView(node) && bHideBackButton === "initialPage") {
      // Here "initialPage" becomes a plain answer: true for the container's initial page and false
      // for its other pages.
      return { ...options, bHideBackButton: (node.getParent() as NavContainer)._getActualInitialPage() === node };
    }
    // A header that keeps its title or back button must not collapse. Just an explicit false
    // counts, not a missing option.
    return bMoveTitle === false || bHideBackButton === false ? { ...options, bCollapseHeader: false } : options;
  },

  _isAdaptationRequired(options: AdaptOptions): boolean {
    // The depth does not count as a wish: with bMoveTitle false and iSearchDepth 3 alone, there is
    // nothing left to do.
    return Object.values(options).some((value) => value === true || value === "initialPage");
  },

  _updateSearchDepth(depth: number | undefined, node: Node): number | undefined {
    // Wrappers cost no depth. With a depth of 5, the children of a View still get 5 and those of a
    // Page get 4.
    const isWrapper = isA(node, "vek.ui.core.mvc.View", "vek.ui.core.Component", "vek.ui.core.ComponentContainer");
    return isWrapper || depth === undefined ? depth : depth - 1;
  },

  _getNodeChildren(node: Node): Node[] {
    // An aggregation may hold one control, several or none; flatMap makes a flat list of each.
    const parts = (...names: string[]) => names.flatMap((name) => node.getAggregation<Node | Node[]>(name) ?? []);
    if ("_getAdaptableContent" in node) {
      const header = (node as Page)._getAdaptableContent();
      // The header comes first because its result decides what is still sought in the content.
      return [...(header ? [header] : []), ...(isA(node, "vek.m.Page") ? parts("content") : [])];
    }
    if (isA(node, "vek.m.SplitContainer")) return parts("_navMaster", "_navDetail");
    if (isA(node, "vek.uxap.ObjectPageLayout")) return parts("headerTitle");
    if (isA(node, "vek.ui.core.Component")) return parts("rootControl");
    if (isA(node, "vek.ui.core.ComponentContainer")) {
      // A component that is not there yet gives no children; the delegate attached to its
      // container continues the search later.
      const component = (node as ComponentContainer).getComponentInstance();
      return component ? [component] : [];
    }
    // Dependents belong to the node's lifetime but not to its visible content.
    return node.findAggregatedObjects(false, (child) => child.sParentAggregationName !== "dependents");
  },

  _processNode(node: Node, options: AdaptOptions): Cached | undefined {
    // Attached before the adaptation and with the options not yet reduced, so that a later header
    // is searched for everything again.
    this._attachDefferedAdaptationListeners(node, options);
    if (HeaderAdapter._isAdaptableHeader(node)) return this._adaptHeader(node, options);
    // A view that is visited again, as after navigating back, brings its earlier title and back
    // button along. That turns both options off for its children, and the report can use the
    // cache.
    return isView(node) ? this._getCachedAdaptationResult(node.getId()) : undefined;
  },

  _adaptHeader(header: Bar, options: AdaptOptions): AdaptationResult | undefined {
    if (!header || !options) return undefined;
    const result = new HeaderAdapter(header, options).adapt();
    for (const viewId of viewIds) {
      const cached = this._getCachedAdaptationResult(viewId);
      // The entry may be a new object that is not in the map yet. It is put there first and then
      // filled, and parts that this header lacks keep their earlier values.
      cache.set(viewId, cached);
      if (result.oBackButton) cached.oBackButton = result.oBackButton;
      for (const table of ["oTitleInfo", "oSubTitleInfo"] as const) {
        if (result[table]) cached[table] = result[table];
        // One listener, registered for the outermost view, is enough, since it updates the other
        // views too. The title must be in the cache by now, because the registration reads it from
        // there.
        if (viewId === this._getCurrentTopViewId()) this._registerChangeListener(table, viewId, options);
      }
    }
    return result;
  },

  _getCachedAdaptationResult(viewId: string): Cached {
    return cache.get(viewId) ?? {};
  },

  _getCurrentTopViewId(): string | undefined {
    return viewIds[0];
  },

  _registerChangeListener(table: "oTitleInfo" | "oSubTitleInfo", viewId: string, options: AdaptOptions): void {
    const title = cache.get(viewId)?.[table];
    if (!title) return;
    const onChange = (event: VekEvent) => {
      // An event without a name is taken for a change of the text; changes of other properties are
      // ignored.
      if ((event.getParameter("name") ?? "text") !== "text") return;
      // The cache is read when the event arrives. A view whose title has been replaced since then
      // no longer matches and keeps its newer text.
      const showing = [...cache].filter(([, cached]) => cached[table]?.id === title.id);
      for (const [, cached] of showing) (cached[table] as TitleInfo).text = event.getParameter("newValue");
      if (showing.length > 0) this._fireViewChange(viewId, options);
    };
    once(title.id, onChange, () => title.oControl.attachEvent(title.sChangeEventId, onChange));
  },

  _fireViewChange(sViewId: string, oAdaptOptions: AdaptOptions): void {
    // A view without an entry reports three undefined values, which tells the listener that
    // nothing was found.
    const { oTitleInfo, oSubTitleInfo, oBackButton } = this._getCachedAdaptationResult(sViewId);
    eventProvider.fireEvent(VIEW_CHANGE, { oTitleInfo, oSubTitleInfo, oBackButton, sViewId, oAdaptOptions });
  },

  _attachDefferedAdaptationListeners(node: Node, options: AdaptOptions): void {
    if ("_getAdaptableContent" in node) this._attachAdaptableContentChange(node, options);
    if (isA(node, "vek.m.NavContainer")) this._attachNavigablePageChange(node, options);
    if (isA(node, "vek.m.Page")) this._attachModifyAggregation(node, "content", options);
    if (options.bLateAdaptation && isA(node, "vek.m.Bar")) {
      // The bar itself is searched again, not the control that was added, since the header can
      // only be judged as a whole.
      for (const side of ["Left", "Middle", "Right"])
        this._attachModifyAggregation(node, `content${side}`, options, node);
    }
    const container = node as ComponentContainer;
    // The container names a component that has not been created. The search resumes at its next
    // rendering, and the delegate removes itself so that this happens once.
    if (isA(node, "vek.ui.core.ComponentContainer") && container.getName() && !container.getComponentInstance()) {
      const search = searchLater(options);
      const delegate = {
        onBeforeRendering() {
          container.removeEventDelegate(delegate);
          search(container.getComponentInstance());
        },
      };
      once(`${node.getId()}component`, delegate, () => container.addEventDelegate(delegate));
    }
  },

  _attachAdaptableContentChange(node: Node, options: AdaptOptions): void {
    const search = searchLater(options);
    listen(node, "_adaptableContentChange", (event) => search(event.getParameter("adaptableContent")));
  },

  _attachNavigablePageChange(node: Node, oAdaptOptions: AdaptOptions): void {
    // Starts without view ids, so the page navigated to is the one reported, not the views around
    // its container.
    listen(node, "navigate", (event) => this._doBFS([{ oNode: event.getParameter("to"), oAdaptOptions }]));
  },

  _attachModifyAggregation(node: Node, name: string, options: AdaptOptions, start?: Node): void {
    const search = searchLater(options);
    const onModify = (event: VekEvent) => {
      // Removals are ignored. The search begins at the given start or, without one, at the object
      // that was added.
      if (["add", "insert"].includes(event.getParameter("type"))) search(start ?? event.getParameter("object"));
    };
    once(node.getId() + name, onModify, () => node._attachModifyAggregation(name, null, onModify));
  },

  _checkHasListener(key: string): boolean {
    return listeners.has(key);
  },

  _setHasListener(key: string, listener: unknown): void {
    listeners.set(key, listener);
  },
};

/**
 * For a shell that shows the title and the back button of the running app in its own header: finds both in the app's
 * pages, hides them there, and keeps the shell informed by the event "adaptedViewChange".
 */
const Nuvra20Adapter = Object.assign(defineClass("vek.m.Nuvra20Adapter").extends(BaseObject, {}), operations);

/**
 * A true answer also guarantees the parent's type, on which the casts to NavContainer rely.
 */
const isView = (node: Node) => node.sParentAggregationName === "pages" && isA(node.getParent(), "vek.m.NavContainer");

/** The header of a page that is out of sight is not that of the views around its container. */
function enter(outerIds: string[], node: Node): string[] {
  if (!isView(node)) return outerIds;
  const isShown = (node.getParent() as NavContainer).getCurrentPage() === node;
  // Inside the view "a", the current page "b" gives "a", "b"; a page that is not current gives "b"
  // alone.
  return [...(isShown ? outerIds : []), node.getId()];
}

/** What has been taken over is not taken a second time. */
function without(options: AdaptOptions, result?: Cached): AdaptOptions {
  // Without a result this is an unchanged copy, because spreading undefined adds nothing.
  return {
    ...options,
    ...(result?.oTitleInfo && { bMoveTitle: false }),
    ...(result?.oBackButton && { bHideBackButton: false }),
    ...(result?.oStyledPage && { bStylePage: false }),
  };
}

/** Pages inside the content of a header's page keep what that header has given. */
function spareRestOfPage(queue: Visit[], header: Node, result?: Cached): Visit[] {
  // Entries with the header's own parent are the rest of its page. One with nothing left to look
  // for is removed, since the search would stop at it and never reach the entries behind.
  return queue.flatMap((entry) => {
    if (entry.oNode?.getParent() !== header.getParent()) return entry;
    const oAdaptOptions = without(entry.oAdaptOptions, result);
    return operations._isAdaptationRequired(oAdaptOptions) ? { ...entry, oAdaptOptions } : [];
  });
}

/** A search in the views that are being looked at now. */
function searchLater(oAdaptOptions: AdaptOptions): (node?: Node) => void {
  // Kept now because the variable changes with each node and is empty once the search is over,
  // long before the event may come.
  const aViewIds = viewIds;
  return (oNode) => isSearching || Nuvra20Adapter._doBFS([{ oNode, oAdaptOptions, aViewIds }]);
}

function listen(node: Node, eventId: string, handler: (event: VekEvent) => void): void {
  once(node.getId() + eventId, handler, () => node.attachEvent(eventId, handler));
}

function once(key: string, listener: unknown, attach: () => void): void {
  // The first listener stays, with the options it was made with, even if a later visit brings
  // others.
  if (Nuvra20Adapter._checkHasListener(key)) return;
  attach();
  Nuvra20Adapter._setHasListener(key, listener);
}

declare global {
  interface VekTypes {
    "vek.m.Nuvra20Adapter": Nuvra20Adapter;
  }
}

export default Nuvra20Adapter;
