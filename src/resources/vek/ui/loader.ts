// Gives the page its modules. Loads synchronously only; `require` with a callback just calls back later.

type Factory = (...values: unknown[]) => unknown;

interface Module {
  needed: string[];
  factory: Factory;
  isGlobal: boolean;
  state: "defined" | "running" | "loaded";
  value?: unknown;
}

const root = new URL(".", (document.currentScript as HTMLScriptElement).src).href;
const modules = new Map<string, Module>();
const resources = new Map<string, string>();
const waiting: { name: string; bind: (value: unknown) => void }[] = [];

/** Text of a file under the resources folder. */
function loadResource(name: string): string {
  const known = resources.get(name);
  if (known !== undefined) return known;
  const request = new XMLHttpRequest();
  request.open("GET", root + name, false);
  request.send();
  if (request.status >= 400) throw Object.assign(new Error(`failed to load '${name}'`), { loadError: true });
  return request.responseText;
}

function find(name: string): Module {
  // biome-ignore lint/security/noGlobalEval: nothing else runs a script at once.
  if (!modules.has(name)) globalThis.eval(`${loadResource(`${name}.js`)}\n//# sourceURL=${root}${name}.js`);
  return modules.get(name) as Module;
}

function requireSync(name: string): unknown {
  const module = find(name);
  if (module.state !== "defined") return module.value;
  module.state = "running";
  try {
    module.value = module.factory(...module.needed.map(requireSync));
    module.state = "loaded";
  } finally {
    // So that a module that fails does so for everyone who needs it.
    if (module.state === "running") module.state = "defined";
  }
  if (module.isGlobal) publish(name.replaceAll("/", "."), module.value);
  for (const entry of [...waiting]) {
    if (!waiting.includes(entry) || !isFree(entry.name)) continue;
    waiting.splice(waiting.indexOf(entry), 1);
    entry.bind(requireSync(entry.name));
  }
  return module.value;
}

/** Whether a module can be loaded now: nothing that it needs is still running. */
function isFree(name: string, seen = new Set<string>()): boolean {
  if (seen.has(name)) return true;
  seen.add(name);
  const { state, needed } = find(name);
  return state === "loaded" || (state === "defined" && needed.every((other) => isFree(other, seen)));
}

const ui = {
  requireSync,

  /** Declares a module, which runs when it is first required. */
  predefine(name: string, needed: string[], factory: Factory, isGlobal = false): void {
    const absolute = (other: string) =>
      other.startsWith(".") ? new URL(other, `file:///${name}`).pathname.slice(1) : other;
    modules.set(name, { needed: needed.map(absolute), factory, isGlobal, state: "defined" });
  },

  require(names: string | string[], callback?: Factory): unknown {
    if (typeof names === "string") return modules.get(names)?.value;
    setTimeout(() => callback?.(...names.map(requireSync)));
  },

  /** Hands over a module's value as soon as it can be loaded; the build uses it for import cycles. */
  requireLater(name: string, bind: (value: unknown) => void): void {
    waiting.push({ name, bind });
  },
};

const util = {
  loadResource,

  registerPreloadedModules(bundle: { modules: Record<string, string> }): void {
    for (const [name, text] of Object.entries(bundle.modules)) resources.set(name, text);
  },
};

function publish(name: string, value: unknown): void {
  const path = name.split(".");
  const last = path.pop() as string;
  let level = globalThis as unknown as Record<string, unknown>;
  for (const part of path) {
    level[part] ??= {};
    level = level[part] as Record<string, unknown>;
  }
  level[last] = value;
}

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

globalThis.vek = Object.assign(globalThis.vek ?? {}, { ui, util }) as Vek;

export {};
