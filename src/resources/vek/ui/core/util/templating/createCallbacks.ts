// biome-ignore-all lint/suspicious/noExplicitAny: settings and model values can be anything.
import bindingInfo, { type BindingPart } from "vek/ui/base/bindingInfo";
import type Context from "vek/ui/model/Context";
import script from "vek.util.script";
import type { ViewInfo } from "../../mvc/viewPreprocessors";
import evaluate from "./evaluate";
import Scope from "./Scope";
import type TemplateRun from "./TemplateRun";

/** It alone decides what becomes of the element, and returns nothing. */
export type Visitor = (element: Element, callbacks: Callbacks) => unknown;

/** What a visitor can ask of the run, at the point where it was called. */
export interface Callbacks {
  getContext(path?: string): Context;
  getResult(bindingText: string, element?: Element): any;
  getSettings(): Record<string, any>;
  getViewInfo(): ViewInfo;
  insertFragment(name: string, element: Element): void;
  visitAttributes(element: Element): void;
  visitChildNodes(element: Element): void;
  visitNode(node: Node): void;
  /** The same with more variables; with `replace`, with only these. */
  with(contexts?: Record<string, Context> | null, replace?: boolean): Callbacks;
}

/**
 * Ties a visitor's requests to one run and one scope, so that what it visits or inserts sees the
 * variables known where it was called. The functions don't use `this` and can be taken out of the
 * object.
 */
export default function createCallbacks(run: TemplateRun, scope: Scope): Callbacks {
  const callbacks: Callbacks = {
    getContext(path = "") {
      if (path.startsWith("{")) throw new Error(`Must be a simple path, not a binding: ${path}`);
      const target = bindingInfo.splitPath<BindingPart>({ path });
      const model = scope.getModel(target.model);
      if (!model) throw new Error(`Unknown model '${target.model}': ${path}`);
      // A relative path needs a context for its model in this scope; without one there is no
      // result, and the error below follows.
      const resolved = scope.resolve(target);
      if (!resolved) throw new Error(`Cannot resolve path: ${path}`);
      return model.createBindingContext(resolved) as Context;
    },

    getResult(bindingText, element) {
      const value = run.demand(bindingText, element, scope);
      // Only a binding that is not ready throws here; null and undefined are valid results. An
      // error from a formatter passes through to the visitor.
      if (value === evaluate.NOT_READY) throw new Error(`Binding not ready: ${bindingText}`);
      return value;
    },

    getSettings: () => run.settings,
    // A copy, so that a visitor's changes don't reach the run, whereas the settings above are the
    // run's own object.
    getViewInfo: () => script.deepCopy(run.viewInfo),
    insertFragment: (name, element) => run.insertFragment(name, element, scope),
    visitAttributes: (element) => run.visitAttributes(element, scope),
    visitChildNodes: (element) => run.visitChildNodes(element, scope),
    visitNode: (node) => run.visitNode(node, scope),

    with(contexts, replace) {
      if (!replace && script.isEmptyObject(contexts)) return callbacks;
      // A new scope has no parent, so with `replace` the outer variables are out of sight, even if
      // no contexts are given. A child scope still sees them and can redefine a name without
      // changing the outer scope.
      const inner = replace ? new Scope() : scope.createChild();
      for (const [name, context] of Object.entries(contexts ?? {})) inner.define(name, context);
      return createCallbacks(run, inner);
    },
  };
  return callbacks;
}
