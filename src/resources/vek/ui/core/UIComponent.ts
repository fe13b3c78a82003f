import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type EventProvider from "vek/ui/base/EventProvider";
import type ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import objects from "vek.util.objects";
import Component from "./Component";
import type ComponentContainer from "./ComponentContainer";
import type Control from "./Control";
import type Element from "./Element";
import ElementRegistry from "./ElementRegistry";
import type RenderManager from "./RenderManager";
import type Router from "./routing/Router";
import type UIArea from "./UIArea";

interface UIComponent extends Declared<typeof componentClass> {
  oContainer: ComponentContainer | undefined;
  _oRouter: Router | undefined;
  /** Around the drawing of its container. */
  onBeforeRendering?(): void;
  onAfterRendering?(): void;
}

/** In milliseconds, for components that wait for data before they show a page. */
const PATIENCE = 3000;

const componentClass = defineClass("vek.ui.core.UIComponent").extends(
  Component,
  {
    abstract: true,
    library: "vek.ui.core",
    aggregations: { rootControl: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" } },
  },
  {
    /** A subclass's `init` calls this one, and then `initialize` of its router. */
    init(): void {
      this.runAsOwner(() => {
        this._oRouter = createRouter(this);
        const root = this.createContent();
        if (!root) return;
        this.setAggregation("rootControl", root);
        this._oRouter?.getTargets()?._setRootViewId(root.getId());
      });
      UIComponent._fnContentCreated?.(this);
      if (this._oRouter) setTimeout(tellOfIdleRouter, PATIENCE, this);
    },

    /** By default the view that the descriptor names as "rootView". */
    createContent(): Control | null | undefined {
      const rootView = this._getManifestEntry("/vek.pelto/rootView", true);
      if (!rootView) return null;
      const settings = typeof rootView === "string" ? { viewName: rootView } : rootView;
      return vek.ui.view({ type: "XML", ...settings, id: settings.id && this.createId(settings.id) });
    },

    getRootControl<Root = Control>(): Root | null {
      return this.getAggregation("rootControl") as Root | null;
    },

    getRouter(): Router | undefined {
      return this._oRouter;
    },

    getTargets(): ReturnType<Router["getTargets"]> | undefined {
      return this._oRouter?.getTargets();
    },

    createId(localId: string): string {
      return this.getLocalId(localId) === null ? `${this.getId()}---${localId}` : localId;
    },

    getLocalId(id?: string): string | null {
      const prefix = `${this.getId()}---`;
      return id?.startsWith(prefix) ? id.slice(prefix.length) : null;
    },

    byId<Found = Element>(localId: string): Found | undefined {
      return ElementRegistry.byId(this.createId(localId)) as Found | undefined;
    },

    setContainer<This extends UIComponent>(this: This, container?: ComponentContainer): This {
      this.oContainer = container;
      return this;
    },

    getUIArea(): UIArea | null {
      return this.oContainer?.getUIArea() ?? null;
    },

    getEventingParent(): EventProvider | null | undefined {
      return this.oContainer;
    },

    invalidate(_origin?: ManagedObject): void {
      this.oContainer?.invalidate();
    },

    render(output: RenderManager): void {
      output.renderControl(this.getRootControl());
    },

    deregister(): void {
      this.destroyAggregation("rootControl", true);
      this._oRouter?.destroy();
      this._oRouter = this.oContainer = undefined;
      Component.prototype.deregister.call(this);
    },
  },
);

/** A component with a user interface: a root control, and a router if its descriptor has routes. */
const UIComponent = Object.assign(componentClass, {
  /** Installed by the library that applies the changes of key users. */
  _fnContentCreated: undefined as ((component: VekTypes["vek.ui.core.UIComponent"]) => void) | undefined,

  /** @param owned A view, its controller, or any other object that a component owns. */
  getRouterFor(owned: object): Router | undefined {
    const view = (owned as { getView?(): object }).getView?.() ?? owned;
    return Component.getOwnerComponentFor<Partial<UIComponent>>(view)?.getRouter?.();
  },
});

/** Without it no page comes, and nothing else tells why. */
function tellOfIdleRouter(component: UIComponent): void {
  const router = component._oRouter;
  if (router && router._bIsInitialized === undefined) {
    log.warning(`${component}: nobody has called "initialize" of the router yet, which displays the pages`);
  }
}

function createRouter(component: UIComponent): Router | undefined {
  // One by one, or a list of routes would be merged with the inherited one by position.
  const read = (key: string) => component._getManifestEntry(`/vek.pelto/routing/${key}`, true);
  const [config = {}, routes, targets] = ["config", "routes", "targets"].map(read);
  if (!routes && !targets) return undefined;
  const { routerClass = "vek.ui.core.routing.Router" } = config;
  if (typeof routerClass === "string" && !objects.getObject(routerClass)) vek.util.require(routerClass);
  const RouterClass = typeof routerClass === "string" ? objects.getObject(routerClass) : routerClass;
  return new RouterClass(routes ?? [], config, component, targets);
}

declare global {
  interface VekTypes {
    "vek.ui.core.UIComponent": UIComponent;
  }
}

export default UIComponent;
