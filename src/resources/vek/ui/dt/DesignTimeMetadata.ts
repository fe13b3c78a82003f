/*
 * Keeps one design-time record in the data property and answers questions about it. Writing goes
 * through setData, which merges the given record over fresh defaults, and the getters read the
 * merged result through getData. Actions are looked up by name, and an action may lead on to a DOM
 * node, which _findNode resolves for a given element.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import script from "vek.util.script";
import DOMUtil from "./DOMUtil";
import ElementUtil from "./ElementUtil";
import type { Action, ElementRecord } from "./records";

interface DesignTimeMetadata extends Declared<typeof DesignTimeMetadata> {}

/** Holds its own copy of a design-time record, filled up with the defaults. */
const DesignTimeMetadata = defineClass("vek.ui.dt.DesignTimeMetadata").extends(
  ManagedObject,
  { library: "vek.ui.dt", properties: { data: { type: "object" as Holding<ElementRecord> } } },
  {
    setData<This>(this: This, record?: ElementRecord | null): This {
      const metadata = this as DesignTimeMetadata;
      // getDefaultData is called on the instance, so a subclass adds defaults by overriding it. A
      // record of { ignore: true } ends up with ignore true, while cloneDomRef stays false.
      metadata.setProperty("data", script.deepExtend(metadata.getDefaultData(), record));
      return this;
    },

    getData(): ElementRecord {
      // Before the first setData nothing is stored, so the first read stores the defaults and then
      // reads them back.
      return this.getProperty("data") ?? this.setData({}).getProperty("data");
    },

    getDefaultData(): ElementRecord {
      return { ignore: false, domRef: undefined, cloneDomRef: false };
    },

    isIgnored(): boolean {
      return Boolean(this.getData().ignore);
    },

    getCloneDomRef(): ElementRecord["cloneDomRef"] {
      return this.getData().cloneDomRef;
    },

    getDomRef(): ElementRecord["domRef"] {
      return this.getData().domRef;
    },

    getAction(name: string, element: Element): Action | undefined {
      const entry = this.getData().actions?.[name];
      // A function entry is called anew on each request, so its action may depend on the element's
      // present state.
      const action = typeof entry === "function" ? entry(element) : entry;
      // A string is short for its change type: "rename" becomes { changeType: "rename" }. A
      // missing entry, null or an empty string gives undefined.
      return action && typeof action === "string" ? { changeType: action } : (action as Action) || undefined;
    },

    /** The node that the action works on. */
    getAssociatedDomRef(actionName: string, element: Element): HTMLElement | undefined {
      return this._findNode(this.getAction(actionName, element)?.domRef, element);
    },

    _findNode(
      domRef: ElementRecord["domRef"],
      element: Element,
      ...rest: [aggregation?: string]
    ): HTMLElement | undefined {
      // The function gets the element both as this and as first argument, and a null result
      // becomes undefined.
      if (typeof domRef === "function") return domRef.call(element, element, ...rest) ?? undefined;
      // A selector is searched from the element's own DOM node, and the first match counts.
      return typeof domRef === "string"
        ? DOMUtil.getDomRefForCSSSelector(ElementUtil.getDomRef(element), domRef)[0]
        : undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.DesignTimeMetadata": DesignTimeMetadata;
  }
}

export default DesignTimeMetadata;
