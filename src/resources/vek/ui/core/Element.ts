// biome-ignore-all lint/suspicious/noExplicitAny: custom data and delegates are whatever apps make them.

import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import jQuery from "vek/ui/thirdparty/jquery";
import isolate from "vek/ui/util/isolate";
import Lifetime from "vek/ui/util/Lifetime";
import events, { type ControlEvent } from "vek.util.events";
import "vek.util.fn";
import CustomData from "./CustomData";
import ElementMetadata from "./ElementMetadata";
import ElementRegistry from "./ElementRegistry";
import FocusHandler, { type FocusInfo } from "./FocusHandler";
import leavingMarkup from "./rendering/leavingMarkup";
import type UIArea from "./UIArea";

/** Handlers named like an element's own, such as `onAfterRendering` and `ontap`. */
export type Delegate = object;

interface DelegateEntry {
  oDelegate: Delegate;
  /** What the handlers run on; true stands for the element, so that a clone gets itself. */
  vThis: object | true;
  bClone: boolean;
}

interface CustomDataAccess {
  (): Record<string, any>;
  (key: string): any;
  <This>(this: This, entries: Record<string, unknown> | null): This;
  <This>(this: This, key: string, value: unknown, writeToDom?: boolean): This;
}

interface Element extends Declared<typeof Element> {
  getMetadata(): ElementMetadata;
  /** Owns the element's listeners, timers and helpers; `destroy` ends it, after `exit`. */
  readonly lifetime: Lifetime;
  _oLifetime?: Lifetime;
  _vekui_declarativeSourceInfo?: object;
  /** Lets a parent change the ARIA state that is about to be written for its child. */
  enhanceAccessibilityState?(child: Element, state: Record<string, unknown>): unknown;
}

/** The lists are replaced, never changed: a delivery goes through the list that it began with. */
const NO_DELEGATES: readonly DelegateEntry[] = Object.freeze([]);

const elementClass = defineClass("vek.ui.core.Element").extends(
  ManagedObject,
  {
    stereotype: "element",
    abstract: true,
    library: "vek.ui.core",
    aggregations: {
      tooltip: { type: "vek.ui.core.TooltipBase", altTypes: ["string"], multiple: false },
      customData: { type: "vek.ui.core.CustomData", singularName: "customData" },
      layoutData: { type: "vek.ui.core.LayoutData", multiple: false },
      /** Not drawn, but they share the element's models and its end. */
      dependents: { type: "vek.ui.core.Element" },
    },
  },
  {
    renderer: null as unknown,
    aBeforeDelegates: NO_DELEGATES,
    aDelegates: NO_DELEGATES,

    register(): void {
      ElementRegistry.register(this);
    },

    deregister(): void {
      ElementRegistry.deregister(this);
    },

    init(): void {},

    toString(): string {
      return `Element ${this.getMetadata().getName()}#${this.getId()}`;
    },

    /** The root of the element's markup, or the part whose id ends in the suffix. */
    getDomRef(suffix?: string): HTMLElement | null {
      return document.getElementById(suffix ? `${this.sId}-${suffix}` : this.sId);
    },

    $(suffix?: string): JQuery {
      const node = this.getDomRef(suffix);
      return node ? jQuery(node) : jQuery();
    },

    getUIArea(): UIArea | null {
      return (this.getParent() as Partial<Element> | null)?.getUIArea?.() ?? null;
    },

    /** Whether the element is in the page. */
    isActive(): boolean {
      return this.getDomRef() !== null;
    },

    /** An element that is no control is drawn by its parent. */
    rerender(): void {
      (this.getParent() as Partial<Element> | null)?.rerender?.();
    },

    getFocusDomRef(): HTMLElement | null {
      return this.getDomRef();
    },

    focus(): void {
      this.getFocusDomRef()?.focus();
    },

    /** Asked before the focused element is drawn anew; `applyFocusInfo` gets the answer afterwards. */
    getFocusInfo(): FocusInfo {
      return FocusHandler.describe(this);
    },

    applyFocusInfo<This extends Element>(this: This, info?: FocusInfo): This {
      FocusHandler.refocus(this, info);
      return this;
    },

    /** @param args Whether the delegate comes before the element's own handlers, what it runs on, and whether clones get it. */
    addDelegate<This extends Element>(
      this: This,
      delegate: Delegate,
      ...args: [before?: boolean, context?: object | null, clone?: boolean] | [context: object, clone?: boolean]
    ): This {
      const [before, context, clone] = (args[0] && typeof args[0] === "object" ? [false, ...args] : args) as any[];
      if (!delegate) return this;
      this.removeDelegate(delegate);
      const vThis = context === this || (typeof context === "object" && context) || delegate;
      const list = before ? "aBeforeDelegates" : "aDelegates";
      this[list] = [...this[list], { oDelegate: delegate, vThis, bClone: Boolean(clone) }];
      return this;
    },

    removeDelegate<This extends Element>(this: This, delegate?: Delegate | null): This {
      for (const list of ["aBeforeDelegates", "aDelegates"] as const) {
        if (this[list].length > 0) this[list] = this[list].filter(({ oDelegate }) => oDelegate !== delegate);
      }
      return this;
    },

    addEventDelegate<This extends Element>(
      this: This,
      delegate: Delegate,
      context?: object | null,
      clone = true,
    ): This {
      return this.addDelegate(delegate, false, context, clone);
    },

    removeEventDelegate<This extends Element>(this: This, delegate?: Delegate | null): This {
      return this.removeDelegate(delegate);
    },

    /** Calls the handler named "on" and the event's type, of the delegates and of the element itself. */
    _handleEvent(event: Pick<ControlEvent, "type"> & Partial<ControlEvent>): void {
      // A field that loses the focus on the way commits what the user has typed.
      if (showing.isUnderWay()) {
        showing.aside(() => this._handleEvent(event));
        return;
      }
      const name = `on${event.type}`;
      const call = (holder: any, context: object) => {
        if (holder[name] && !event.isImmediatePropagationStopped?.()) holder[name].call(context, event);
      };
      // Delegates don't know each other.
      const callDelegate = ({ oDelegate, vThis }: Element["aDelegates"][number]) =>
        isolate(() => call(oDelegate, vThis === true ? this : vThis));
      this.aBeforeDelegates.forEach(callDelegate);
      try {
        if (event.type === "BeforeRendering") showing.run(this, () => call(this, this));
        else call(this, this);
      } finally {
        this.aDelegates.forEach(callDelegate);
      }
    },

    /** A rich tooltip gives nothing here, so that no title is written beside it. */
    getTooltip_AsString(): string | undefined {
      const tooltip: unknown = this.getTooltip();
      return typeof tooltip === "string" ? tooltip : undefined;
    },

    getTooltip_Text(): string | undefined {
      const tooltip = this.getTooltip();
      return typeof tooltip === "string" ? tooltip : tooltip?.getText();
    },

    /** Reads or writes custom data; null removes an entry, or all of them. */
    data: function (this: Element, ...args: any[]): any {
      const [first, value, writeToDom] = args;
      const where = () => `(on UI Element with ID '${this.getId()}')`;
      if (args.length > 3) throw new Error(`data() may only be called with 0-3 arguments ${where()}`);
      if (args.length === 0) {
        return Object.fromEntries(this.getCustomData().map((entry) => [entry.getKey(), entry.getValue()]));
      }
      if (args.length > 1) setCustomData(this, first, value, writeToDom);
      else if (typeof first === "string") return findCustomData(this, first)?.getValue() ?? null;
      else if (first === null) this.destroyAggregation("customData", true);
      else if (typeof first === "object") for (const key of Object.keys(first)) setCustomData(this, key, first[key]);
      else {
        throw new Error(
          `When data() is called with one argument, this argument must be a string, an object or null, but is ${typeof first}:${first} ${where()}`,
        );
      }
      return this;
    } as CustomDataAccess,

    setLayoutData<This>(this: This, layoutData?: VekTypes["vek.ui.core.LayoutData"] | null): This {
      const element = this as Element;
      element.setAggregation("layoutData", layoutData, true);
      element._notifyLayoutDataChange();
      return this;
    },

    destroyLayoutData<This>(this: This): This {
      const element = this as Element;
      element.destroyAggregation("layoutData", true);
      element._notifyLayoutDataChange();
      return this;
    },

    _notifyLayoutDataChange(): void {
      const parent = this.getParent() as Partial<Element> | null;
      parent?._handleEvent?.(events.createEvent("LayoutDataChange", { srcControl: this }));
    },

    /** Dependents are not drawn, so nothing about them changes the page. */
    invalidate(origin?: ManagedObject): void {
      if (origin?.sParentAggregationName !== "dependents") this.oParent?.invalidate(this);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name !== "dependents") this.invalidate(child);
    },

    findElements(recursive?: boolean): Element[] {
      return this.findAggregatedObjects(recursive) as Element[];
    },

    bindElement<This extends Element>(this: This, ...args: Parameters<ManagedObject["bindObject"]>): This {
      this.bindObject(...args);
      return this;
    },

    unbindElement<This extends Element>(this: This, modelName?: string): This {
      this.unbindObject(modelName);
      return this;
    },

    getElementBinding(modelName?: string): ReturnType<ManagedObject["getObjectBinding"]> {
      return this.getObjectBinding(modelName);
    },

    /** The element's own field groups, or else those of the nearest ancestor that has any. */
    _getFieldGroupIds(): string[] {
      const own = this.getMetadata().hasProperty("fieldGroupIds") ? this.getProperty("fieldGroupIds") : undefined;
      if (own?.length) return own;
      return (this.getParent() as Partial<Element> | null)?._getFieldGroupIds?.() ?? [];
    },

    clone<This extends ManagedObject>(this: This, ...args: Parameters<ManagedObject["clone"]>): This {
      const original = this as unknown as Element;
      const clone = ManagedObject.prototype.clone.apply(this, args) as Element;
      if (original.aDelegates.length > 0) copyDelegates("aDelegates", original, clone);
      if (original.aBeforeDelegates.length > 0) copyDelegates("aBeforeDelegates", original, clone);
      dropRepeatedData(clone);
      const source = original._vekui_declarativeSourceInfo;
      if (source) clone._vekui_declarativeSourceInfo = { ...source };
      return clone as unknown as This;
    },

    exit(): void {},

    /** @param suppressInvalidate "KeepDom" also leaves the markup in the page, for a parent that is drawn anew. */
    destroy(suppressInvalidate?: boolean | "KeepDom"): void {
      if (this.bIsDestroyed) return;
      FocusHandler.updateControlFocusInfo(this);
      const destroy = () => {
        ManagedObject.prototype.destroy.call(this, suppressInvalidate);
        this._oLifetime?.end();
      };
      if (suppressInvalidate === "KeepDom") destroy();
      else leavingMarkup.afterElement(this, destroy);
    },

    destroyAggregation<This extends ManagedObject>(
      this: This,
      ...args: Parameters<ManagedObject["destroyAggregation"]>
    ): This {
      leavingMarkup.afterAll(() => ManagedObject.prototype.destroyAggregation.apply(this, args));
      return this;
    },

    _removeMarkup(): void {
      const node = this.getDomRef();
      // An element may hand out a node of its parent's as its own.
      if (node?.id === this.sId) node.remove();
    },
  },
  ElementMetadata,
);

// Made on first use: most elements never need one.
Object.defineProperty(elementClass.prototype, "lifetime", {
  get(this: Element): Lifetime {
    this._oLifetime ??= new Lifetime();
    if (this.bIsDestroyed) this._oLifetime.end();
    return this._oLifetime;
  },
});

/** Base class of all that takes part in a user interface: controls, and what they hold. */
const Element = Object.assign(elementClass, {
  _updateFocusInfo: (element: Element): void => FocusHandler.updateControlFocusInfo(element),
});

function copyDelegates(list: "aDelegates" | "aBeforeDelegates", source: Element, clone: Element): void {
  const isNew = (entry: DelegateEntry) => !clone[list].some(({ oDelegate }) => oDelegate === entry.oDelegate);
  clone[list] = [...clone[list], ...source[list].filter((entry) => entry.bClone && isNew(entry))];
}

function findCustomData(element: Element, key: string): CustomData | undefined {
  return element.getCustomData().find((entry) => entry.getKey() === key);
}

/** The class may have set an entry while the clone was made; the copied one comes later and is what the source has now. */
function dropRepeatedData(clone: Element): void {
  if (!clone._mAggregations?.customData) return;
  const entries = clone.getCustomData().filter((entry) => entry.getKey());
  if (entries.length < 2) return;
  const latest = new Map(entries.map((entry) => [entry.getKey(), entry]));
  for (const entry of entries) if (latest.get(entry.getKey()) !== entry) entry.destroy();
}

function setCustomData(element: Element, key: string, value: unknown, writeToDom?: boolean): void {
  const entry = findCustomData(element, key);
  if (value !== null) {
    if (entry) entry.setValue(value).setWriteToDom(writeToDom);
    else
      element.addAggregation(
        "customData",
        new CustomData().setKey(key).setValue(value).setWriteToDom(writeToDom),
        true,
      );
  } else if (entry && element.getCustomData().length === 1) {
    element.destroyAggregation("customData", true);
  } else if (entry) {
    element.removeAggregation("customData", entry, true);
    entry.destroy();
  }
}

declare global {
  interface VekTypes {
    "vek.ui.core.Element": Element;
  }
}

export default Element;
