import objects from "vek.util.objects";
import paths from "./paths";
import request from "./request";
import resources from "./resources";

// biome-ignore lint/suspicious/noExplicitAny: a factory knows what it has asked for.
export type Factory = (...values: any[]) => unknown;

export interface Definition {
  needed: string[];
  /** Anything but a function is the module's value. */
  factory: unknown;
  /** The value is also published under the module's dotted name. */
  isGlobal?: boolean;
  /** Modules of an import cycle, which are bound once it has loaded. */
  neededLater?: string[];
}

interface Module extends Partial<Definition> {
  /** A "script" is running and may yet define the module. */
  state: "script" | "defined" | "running" | "loaded";
  value?: unknown;
}

const known = new Map<string, Module>();
/** The modules whose scripts are running, innermost last. */
const scripts: string[] = [];
const waiting = new Set<{ name: string; bind: (value: unknown) => void }>();

const dotted = (name: string) => name.replaceAll("/", ".");

/** The modules of the page, by names such as "vek/m/Button", and their synchronous loading. */
const modules = {
  /** Calls off the script tag that is under way for a module, by the module's name. */
  cancelFetch: new Map<string, () => void>(),

  get: (name: string): Readonly<Module> | undefined => known.get(name),

  runningScript: (): string | undefined => scripts.at(-1),

  /** The first definition of a name holds. */
  define(name: string, definition: Definition): void {
    if ((known.get(name)?.state ?? "script") !== "script") return;
    const folder = name.slice(0, name.lastIndexOf("/") + 1);
    const absolute = (other: string) => {
      // Nearly all are such neighbours, for which a URL would take long.
      if (/^\.\/[\w/]+$/.test(other)) return folder + other.slice(2);
      return other.startsWith(".") ? new URL(other, `file:///${name}`).pathname.slice(1) : other;
    };
    known.set(name, { ...definition, needed: definition.needed.map(absolute), state: "defined" });
  },

  /** Counts a module as loaded, unless it is known. */
  declare(name: string, value?: unknown): void {
    if (!known.has(name)) known.set(name, { state: "loaded", value });
  },

  /** Forgets a module whose script has failed. */
  forget(name: string): void {
    if (!known.get(name)?.factory) known.delete(name);
  },

  /** A script without a definition offers what it has put under the module's dotted name. */
  valueOf(name: string): unknown {
    const module = known.get(name);
    if (module?.state !== "loaded") return undefined;
    return module.needed || module.value !== undefined ? module.value : objects.getObject(dotted(name));
  },

  requireSync(name: string): unknown {
    const module = find(name);
    if (module.state === "defined") run(name, module);
    return modules.valueOf(name);
  },

  /** Hands over a module's value as soon as it can be loaded; the build uses it for import cycles. */
  requireLater(name: string, bind: (value: unknown) => void): void {
    waiting.add({ name, bind });
  },
};

function find(name: string): Module {
  if (!known.has(name)) runScript(name);
  return known.get(name) as Module;
}

function runScript(name: string): void {
  const file = `${name}.js`;
  const url = paths.getResourcePath(file);
  const code = resources.getPreloaded(file) ?? request.textNow(url, file);
  modules.cancelFetch.get(name)?.();
  const placeholder: Module = { state: "script" };
  known.set(name, placeholder);
  scripts.push(name);
  try {
    if (typeof code === "function") code.call(globalThis);
    // biome-ignore lint/security/noGlobalEval: nothing else runs a script at once and hands its errors to the caller.
    else globalThis.eval(`${code}\n//# sourceURL=${new URL(url, document.baseURI)}`);
    placeholder.state = "loaded";
  } finally {
    scripts.pop();
    if (placeholder.state === "script") modules.forget(name);
  }
}

function run(name: string, module: Module): void {
  const { factory, needed = [] } = module;
  module.state = "running";
  try {
    const values = needed.map(modules.requireSync);
    module.value = typeof factory === "function" ? factory(...values) : factory;
    module.state = "loaded";
  } finally {
    // So that a module that fails does so for everyone who needs it.
    if (module.state === "running") module.state = "defined";
  }
  if (module.isGlobal && module.value !== undefined) objects.setObject(dotted(name), module.value);
  for (const entry of waiting) {
    if (!isFree(entry.name)) continue;
    waiting.delete(entry);
    entry.bind(modules.requireSync(entry.name));
  }
}

/** Whether a module can be loaded now: nothing that it needs is still running. */
function isFree(name: string, seen = new Set<string>()): boolean {
  if (seen.has(name)) return true;
  seen.add(name);
  const { state, needed = [] } = find(name);
  return state === "loaded" || (state === "defined" && needed.every((other) => isFree(other, seen)));
}

export default modules;
