// Types only: the configuration of routing, and what its two variants pass along.
import type ManagedObject from "vek/ui/base/ManagedObject";
import type View from "../mvc/View";
import type { HashArguments } from "./HashPattern";
import type Route from "./Route";

export interface ViewOptions {
  viewName?: string;
  type?: string;
  id?: string;
  async?: boolean;
}

/** What routing needs of the component that it works for. */
export interface Owner {
  createId(id: string): string;
  runAsOwner<Result>(action: () => Result): Result;
}

export interface TargetOptions {
  name?: string;
  viewName?: string;
  /** Put before the view's name. */
  viewPath?: string;
  viewType?: string;
  viewId?: string;
  async?: boolean;
  /** The id of the view in which `controlId` is looked up. */
  rootView?: string;
  controlId?: string;
  controlAggregation?: string;
  clearControlAggregation?: boolean;
  /** The name of a target that is displayed first and holds this one. */
  parent?: string;
  /** A text, or a binding that is resolved in the displayed view. */
  title?: string;
  /** The targets of other libraries read more. */
  [more: string]: unknown;
}

/** What the listeners to a match hear. */
export interface MatchParameters {
  /** Of the route. */
  name?: string;
  arguments: HashArguments;
  config: RouteOptions;
  view?: View;
  targetControl?: ManagedObject;
  /** The route below this one that has matched. */
  nestedRoute?: Route;
}

export interface RouteOptions extends TargetOptions {
  pattern?: string | string[];
  /** Without targets, a route's own options describe what it displays. */
  target?: string | string[];
  titleTarget?: string;
  /** Routes whose views go into this one's. */
  subroutes?: RouteList;
  /** The name of a route whose pattern goes before this one's, and which is told when this one matches. */
  parent?: string;
  callback?(route: Route, values: HashArguments, options: RouteOptions, control?: ManagedObject, view?: View): void;
}

export type RouteList = RouteOptions[] | Record<string, RouteOptions>;

/** The defaults of all routes and targets, and what is displayed when no route matches. */
export interface RouterOptions extends TargetOptions {
  bypassed?: { target: string | string[] };
}

/** The outcome of an asynchronous display. */
export interface Display {
  name?: string;
  view?: View;
  control?: ManagedObject;
  error?: unknown;
  /** A later display got there first. The view is placed only where that displaces nothing. */
  isOvertaken?: boolean;
}

/** The outcome of a synchronous display. */
export interface Placement {
  oTargetParent?: View;
  oTargetControl?: ManagedObject;
}

// biome-ignore lint/suspicious/noExplicitAny: the two variants take and give different things under one name.
export type VariantOperation = (...args: any[]) => any;
