// The loader's public face. The bootstrap file runs it, and what it imports, before there is a loader to do so.
import page from "vek/ui/util/page";
import log from "vek.util.log";
import objects from "vek.util.objects";
import build from "./loader/build";
import followSheet from "./loader/followSheet";
import modules, { type Definition, type Factory } from "./loader/modules";
import paths from "./loader/paths";
import resources, { type PreloadBundle } from "./loader/resources";
import scriptTags from "./loader/scriptTags";

/** A dotted module name, or one of a module's companions such as its "designtime" or "controller". */
type ModuleName = string | { modName: string; type?: string };

let anonymousCount = 0;

function require<Value = unknown>(name: string): Value | undefined;
function require(names: string[], callback?: Factory, onError?: (error: Error) => void): undefined;
/** With a list, loads asynchronously. With one name, gives the module if it is loaded, and never loads. */
function require(names: string | string[], callback?: Factory, onError?: (error: Error) => void): unknown {
  if (typeof names === "string") return modules.valueOf(names);
  ui.requireAsync(...names)
    .then((values) => callback?.(...values), onError)
    .catch(reportError);
}

/** Reads (name?, needed?, factory, export flag?). */
function readDefinition(given: unknown[]): [name: string | undefined, Definition] {
  const name = typeof given[0] === "string" ? (given.shift() as string) : undefined;
  const needed = Array.isArray(given[0]) && given.length > 1 ? (given.shift() as string[]) : [];
  const [factory, isGlobal, neededLater] = given as [unknown, boolean?, string[]?];
  return [name, { needed, factory, isGlobal, neededLater }];
}

const ui = {
  require,
  requireSync: modules.requireSync as <Value = unknown>(name: string) => Value,
  requireLater: modules.requireLater,
  _joinBuild: build.join,

  /** The values of the modules, in order. */
  async requireAsync<Values extends unknown[] = unknown[]>(...names: string[]): Promise<Values> {
    const seen = new Set<string>();
    await Promise.all(names.map((name) => scriptTags.loadAll(name, seen)));
    return names.map(modules.requireSync) as Values;
  },

  /** Defines and runs a module: (name?, needed modules?, factory, export flag?). Its file gives the default name. */
  define(...given: unknown[]): void {
    const [ownName, definition] = readDefinition(given);
    const fetched = modules.runningScript() ? undefined : scriptTags.runningScript();
    const name = ownName ?? modules.runningScript() ?? fetched ?? `anonymous-${anonymousCount++}`;
    // A fetched file may have declared its module just before.
    if (name === fetched) modules.forget(name);
    modules.define(name, definition);
    // Whoever asked for a fetched module runs it, once all that it needs has arrived too.
    if (name !== fetched) modules.requireSync(name);
  },

  /** Defines a module that runs when it is first required: (name, needed modules, factory, export flag?). */
  predefine(name: string, ...given: [string[], Factory, boolean?, string[]?] | [Factory, boolean?]): void {
    modules.define(name, readDefinition(given)[1]);
  },
};

function toModuleName(name: ModuleName): string {
  if (typeof name === "string") return paths.getResourceName(name, "");
  return paths.getResourceName(name.modName, name.type ? `.${name.type}` : "");
}

const util = {
  ...paths,
  loadResource: resources.loadResource,

  /** Loads and runs modules at once. */
  require(...names: ModuleName[]): void {
    for (const name of names) modules.requireSync(toModuleName(name));
  },

  /** Counts a module as loaded, and creates the namespace that it stands in. */
  declare(name: ModuleName, createNamespace = true): void {
    modules.declare(toModuleName(name));
    if (createNamespace) objects.getObject(typeof name === "string" ? name : name.modName, 1);
  },

  /** With `orPreloaded`, also a module that has not run but needs no request. */
  isDeclared(name: string, orPreloaded = false): boolean {
    if (orPreloaded) return util.isResourceLoaded(paths.getResourceName(name));
    return (modules.get(toModuleName(name))?.state ?? "defined") !== "defined";
  },

  isResourceLoaded: (name: string): boolean =>
    resources.getPreloaded(name) !== undefined || (name.endsWith(".js") && Boolean(modules.get(name.slice(0, -3)))),

  registerPreloadedModules(bundle: PreloadBundle): void {
    resources.preload(bundle);
    if (bundle.name) modules.declare(bundle.name.includes("/") ? bundle.name : toModuleName(bundle.name));
  },

  /** Fulfilled once the bundle's script has run. */
  async _loadJSResourceAsync(resourceName: string, ignoreErrors = false): Promise<void> {
    const name = resourceName.replace(/\.js$/, "");
    try {
      if (!util.isResourceLoaded(`${name}.js`)) await scriptTags.loadBundle(name);
      await ui.requireAsync(name);
    } catch (error) {
      if (!ignoreErrors) throw error;
      log.info((error as Error).message);
    }
  },

  /**
   * Adds a style sheet; one with the same id is replaced in its place, one without an id is added only once, unless it
   * was lost. The attribute data-vek-ui-ready says how its load has ended.
   */
  includeStyleSheet(url: string, id?: string, onLoad?: () => void, onError?: () => void): void {
    const link = Object.assign(document.createElement("link"), { rel: "stylesheet", href: url }, id && { id });
    const links = [...document.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")];
    const old = id ? document.getElementById(id) : links.find(({ href }) => href === link.href);
    const isLost = old?.getAttribute("data-vek-ui-ready") === "false";
    if (old?.getAttribute("href") === url && !isLost && !onLoad && !onError) return;
    followSheet(link, (isLoaded) => (isLoaded ? onLoad : onError)?.());
    if (old) old.replaceWith(link);
    else document.head.append(link);
  },
};

type LoaderUi = typeof ui;
type LoaderUtil = typeof util;

declare global {
  /** The global `vek`; each module that adds to it says so here. */
  interface Vek {
    ui: VekUi;
    util: VekUtil;
  }
  interface VekUi extends LoaderUi {}
  interface VekUtil extends LoaderUtil {}
  var vek: Vek;
}

Object.assign(vek.ui, ui);
Object.assign(vek.util, util);

const roots = page.setting("resourceroots") ?? {};
for (const [prefix, url] of Object.entries<string>(typeof roots === "string" ? JSON.parse(roots) : roots)) {
  paths.registerModulePath(prefix, url);
}
