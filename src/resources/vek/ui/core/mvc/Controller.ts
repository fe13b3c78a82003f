// biome-ignore-all lint/suspicious/noExplicitAny: a controller has whatever members its app gives it.
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import EventProvider from "vek/ui/base/EventProvider";
import objects from "vek.util.objects";
import script from "vek.util.script";
import CustomizingConfiguration from "../CustomizingConfiguration";
import componentRegistry from "../componentRegistry";
import type Element from "../Element";
import ownership from "../ownership";
import type UIComponent from "../UIComponent";
import type View from "./View";

type Members = Record<string, any>;

interface Controller extends Declared<typeof controllerClass> {
  oView: View;
  /** The view's content exists. */
  onInit?(event?: VekEvent): void;
  onBeforeRendering?(event?: VekEvent): void;
  onAfterRendering?(event?: VekEvent): void;
  onExit?(event?: VekEvent): void;
}

/** An extension's hooks run beside the original's: within them, as it were. */
const RUNS_FIRST: Record<string, "original" | "extension"> = {
  onInit: "original",
  onAfterRendering: "original",
  onBeforeRendering: "extension",
  onExit: "extension",
};

const definitions = new Map<string, Members>();

const controllerClass = defineClass("vek.ui.core.mvc.Controller").extends(
  EventProvider,
  {},
  {
    constructor: function (this: Controller) {
      EventProvider.call(this);
      ownState(this);
    },

    getView(): View {
      return this.oView;
    },

    byId<Found = Element>(localId: string): Found | undefined {
      return this.oView?.byId<Found>(localId);
    },

    createId(localId: string): string {
      return this.oView?.createId(localId);
    },

    getOwnerComponent<Owner = UIComponent>(): Owner {
      return componentRegistry.getComponent(ownership.idFor(this.oView)) as Owner;
    },

    connectToView(view: View): void {
      this.oView = view;
    },
  },
);

/**
 * Holds a view's behaviour. The file "NAME.controller.js" derives a class of that name from this one, or hands its
 * members to `vek.ui.controller`.
 */
const Controller = Object.assign(controllerClass, {
  /** Creates the controller as the component's customizing wants it. */
  _create(name: string, ownerId?: string): Controller {
    const [own, extension] = namesFor(name, ownerId);
    const found = find(own);
    const created: Controller = typeof found === "function" ? new found() : mixIn(new controllerClass(), found);
    if (extension) extend(created, membersOf(find(extension)));
    return created;
  },

  /** Fetches what `_create` will need. */
  async _load(name: string, ownerId?: string): Promise<void> {
    const missing = namesFor(name, ownerId).filter((needed) => !findLoaded(needed));
    await vek.ui.requireAsync(...missing.map(moduleOf));
  },
});

/** The controller to create, and the one that extends it if there is one. */
function namesFor(name: string, ownerId?: string): string[] {
  const nameIn = (entry: any): string | undefined => entry?.controllerName ?? entry;
  const own = nameIn(CustomizingConfiguration.getControllerReplacement(name, ownerId)) ?? name;
  const extension = nameIn(CustomizingConfiguration.getControllerExtension(own, ownerId));
  return extension ? [own, extension] : [own];
}

const moduleOf = (name: string) => vek.util.getResourceName(name, ".controller");

function findLoaded(name: string): any {
  const published = definitions.get(name) ? undefined : objects.getObject(name);
  return published?.prototype instanceof controllerClass ? published : definitions.get(name);
}

/** A class, or a record of members. */
function find(name: string): any {
  const exported = findLoaded(name) ? undefined : vek.ui.requireSync(moduleOf(name));
  const found = findLoaded(name) ?? exported;
  if (!found) throw new Error(`Controller ${name} couldn't be instantiated`);
  return found;
}

function membersOf(found: any): Members {
  if (typeof found !== "function") return found;
  const members: Members = {};
  for (const name in found.prototype) if (!(name in controllerClass.prototype)) members[name] = found.prototype[name];
  return members;
}

/** A list or record that an app has put among the members of its class is each controller's own. */
function ownState(controller: Members): void {
  for (const name in controller) {
    const value = controller[name];
    if (Array.isArray(value) || script.isPlainObject(value)) controller[name] = script.deepCopy(value);
  }
}

/** Lists and records among the members are copied: controllers of one definition share no state. */
function mixIn(controller: Controller, members: Members): Controller {
  return Object.assign(controller, script.deepCopy(members));
}

function extend(controller: Controller & Members, members: Members): void {
  const hooks = Object.entries(RUNS_FIRST).flatMap(([hook, first]) => {
    if (!controller[hook] || !members[hook]) return [];
    const both = first === "original" ? [controller[hook], members[hook]] : [members[hook], controller[hook]];
    const runBoth = (event: unknown) => {
      for (const run of both) run.call(controller, event);
    };
    return [[hook, runBoth]];
  });
  mixIn(controller, { ...members, ...Object.fromEntries(hooks) });
}

/** With members, defines the controller of that name; without, creates one. */
function controller(name: string): Controller;
function controller<Own extends object>(name: string, members: Own & ThisType<Controller & Own>): undefined;
function controller(name: string, members?: Members): Controller | undefined {
  if (!name) throw new Error("Controller name ('sName' parameter) is required");
  if (!members) return Controller._create(name);
  definitions.set(name, members);
  vek.util.declare({ modName: name, type: "controller" }, false);
  return undefined;
}

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.Controller": Controller;
  }
  interface VekUi {
    controller: typeof controller;
  }
}

vek.ui.controller = controller;

export default Controller;
