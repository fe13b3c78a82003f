/*
 * Builds a view from members written in code, which are registered under the view's name or
 * exported by its module. `initViewSettings` copies these members onto the instance, so they take
 * the place of the class's own `createContent` and `getControllerName`. That has to happen before
 * the view looks for its controller and before `onControllerConnected` asks for the content.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "../Control";
import type Controller from "./Controller";
import View, { type ViewSettings } from "./View";

export interface ViewDefinition {
  getControllerName?(): string | null | undefined;
  createContent(controller?: Controller): Control | Control[] | null | undefined;
}

interface JSView extends Declared<typeof viewClass> {}

/**
 * By view name and shared by all views; defining a name again affects only views created later.
 */
const definitions = new Map<string, object>();

const viewClass = defineClass("vek.ui.core.mvc.JSView").extends(
  View,
  { library: "vek.ui.core" },
  {
    renderer: "vek.ui.core.mvc.ViewRenderer",

    initViewSettings({ viewName, async }: ViewSettings = {}): unknown {
      // Without a name nothing is loaded, and the content comes from the `createContent` of a
      // subclass, if it has one.
      if (!viewName) return undefined;
      const module = vek.util.getResourceName(viewName, ".view");
      const adopt = () => {
        const exported = definitions.has(viewName) ? undefined : vek.ui.requireSync(module);
        // Looks again because running the module may just have registered the view. A registered
        // definition wins over an exported one.
        const definition = definitions.get(viewName) ?? exported;
        if (!definition) throw new Error(`The module ${module} does not define the view ${viewName}`);
        // The copy is shallow: an object among the members is shared by all views of this
        // definition.
        Object.assign(this, definition);
      };
      // A registered view needs no loading and is adopted at once, even with `async`.
      return async && !definitions.has(viewName) ? vek.ui.requireAsync(module).then(adopt) : adopt();
    },

    createContent(_controller?: Controller): Control | Control[] | null | undefined {
      return undefined;
    },

    onControllerConnected(controller?: Controller): void {
      // `createContent` must run inside the preprocessors' scope, or the customizing would miss
      // the controls it creates.
      const build = () => this.applySettings({ content: this.createContent(controller) });
      ManagedObject.runWithPreprocessors(build, { settings: this._fnSettingsPreprocessor });
    },
  },
);

/** A view written in code. The file "NAME.view.js" hands its members to `vek.ui.jsview`, or exports them. */
const JSView = Object.assign(viewClass, { _sType: "JS", asyncSupport: true });

/** With members, defines the view of that name. Otherwise creates one: (id?, name, async?). */
function jsview<Own extends ViewDefinition>(name: string, members: Own & ThisType<JSView & Own>): undefined;
function jsview(idOrName: string, nameOrAsync?: string | boolean, async?: boolean): JSView;
/**
 * The second argument decides: `("a.B", {...})` defines, `("id1", "a.B", true)` creates with an
 * id, and `("a.B", true)` creates without one.
 */
function jsview(first: string, second?: object | string | boolean, async?: boolean): JSView | undefined {
  if (typeof second === "string") return vek.ui.view(first, { viewName: second, async }, "JS");
  if (typeof second !== "object") return vek.ui.view({ viewName: first, async: second }, undefined, "JS");
  definitions.set(first, second);
  vek.util.declare({ modName: first, type: "view" }, false);
  return undefined;
}

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.JSView": JSView;
  }
  interface VekUi {
    jsview: typeof jsview;
  }
}

vek.ui.jsview = jsview;

export default JSView;
