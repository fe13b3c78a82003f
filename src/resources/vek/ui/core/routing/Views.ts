/*
 * Hands out views by name from a cache and makes them on demand. A request goes from `getView`
 * through `_getView`, which makes the id global, to the variant's `_getViewWithGlobalId`, which
 * calls `_obtain` with what is to happen after a creation. `_oViews` is the shared state:
 * `setView` and `_obtain` fill it, `_forget` and `destroy` take views out.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import eventAccessors from "vek/ui/model/eventAccessors";
import log from "vek.util.log";
import type View from "../mvc/View";
import asyncVariant from "./async/Views";
import isAsyncRouting from "./isAsyncRouting";
import syncVariant from "./sync/Views";
import type { Owner, ViewOptions } from "./types";
import "../mvc/View";

interface Views extends Declared<typeof Views> {
  _oViews: Map<string | undefined, View>;
  _oComponent?: Owner;
  bIsDestroyed?: boolean;
  _getViewWithGlobalId(options?: ViewOptions): View;
}

/** Creates the views of a router, each name once, and keeps them until it is destroyed. */
const Views = defineClass("vek.ui.core.routing.Views").extends(
  EventProvider,
  {},
  {
    constructor: function (this: Views, options: { component?: Owner; async?: boolean } = {}) {
      EventProvider.call(this);
      this._oViews = new Map();
      this._oComponent = options.component;
      Object.assign(this, isAsyncRouting(options.async, "Views") ? asyncVariant : syncVariant);
    },

    ...eventAccessors({ Created: "created" }),

    async getView(options?: ViewOptions): Promise<View> {
      return this._getView(options).loaded();
    },

    // A view already kept under the name is replaced, but not destroyed.
    setView<This extends Views>(this: This, name: string | undefined, view: View): This {
      checkName(name);
      this._oViews.set(name, view);
      return this;
    },

    destroy<This extends Views>(this: This): This {
      EventProvider.prototype.destroy.call(this);
      for (const view of this._oViews.values()) view.destroy();
      this._oViews.clear();
      this.bIsDestroyed = true;
      return this;
    },

    /** Takes an id that is local to the component. */
    _getView(options?: ViewOptions): View {
      // The options are copied only if there is both an id and a component; otherwise the caller's
      // own object is passed on.
      const id = options?.id && this._oComponent?.createId(options.id);
      return this._getViewWithGlobalId(id ? { ...options, id } : options);
    },

    _obtain(options: ViewOptions | undefined, onCreated: (view: View) => void): View {
      if (!options) log.error("the oOptions parameter of getView is mandatory");
      checkName(options?.viewName);
      const cached = this._oViews.get(options?.viewName);
      // A view that was destroyed elsewhere may still sit in the map. It counts as absent and is
      // overwritten below.
      if (cached && !cached.bIsDestroyed) return cached;
      const create = (): View => vek.ui.view(options as Parameters<typeof vek.ui.view>[0]);
      const view = this._oComponent ? this._oComponent.runAsOwner(create) : create();
      // Stored before the callback, so that a listener to `created` that asks for the same name
      // gets this view instead of starting a second one.
      this._oViews.set(options?.viewName, view);
      onCreated(view);
      return view;
    },

    /** Frees the view's name and id. */
    _forget(view: View): void {
      // Compares the view and not the name, so a view that `setView` has put under the same name
      // meanwhile stays.
      for (const [name, other] of this._oViews) if (other === view) this._oViews.delete(name);
      view.destroy();
    },
  },
);

function checkName(name: string | undefined): void {
  if (!name) log.error("A name for the view has to be defined");
}

declare global {
  interface VekTypes {
    "vek.ui.core.routing.Views": Views;
  }
}

export default Views;
