// Types only: what a class says in its module "<Class>.designtime".
import type Element from "vek/ui/core/Element";

type MaybeNode = HTMLElement | null | undefined;

/** Written as a method, so that a record may name the class of element that it is about. */
type About<Result, Rest extends unknown[] = []> = { call(element: Element, ...rest: Rest): Result }["call"];

export interface Action {
  changeType?: string;
  isEnabled?: boolean | About<boolean>;
  /** The node that the action works on, such as the text to rename. */
  domRef?: string | About<MaybeNode>;
  /** These two run on the command's element. */
  getState?(element: Element): unknown;
  restoreState?(element: Element, state: unknown): unknown;
  getConfirmationText?(element: Element): string | undefined;
}

/** A text stands for the action of that change type. */
export type ActionValue = string | Action | About<string | Action | undefined>;

export interface CommonRecord {
  ignore?: boolean;
  /** In a selector, ":vek-domref" is the element's own node. A function also gets the aggregation's name. */
  domRef?: string | About<MaybeNode, [aggregation?: string]>;
  /** The overlay shows a picture of the node, or of the part that the selector finds. */
  cloneDomRef?: boolean | string;
  actions?: Record<string, ActionValue | undefined>;
}

export interface AggregationRecord extends CommonRecord {
  [hook: string]: unknown;
}

export interface ElementRecord extends CommonRecord {
  /** A hidden aggregation is shown only where its entry says `ignore: false`. */
  aggregations?: Record<string, AggregationRecord | undefined>;
  getRelevantContainer?(element: Element): Element | null | undefined;
}
