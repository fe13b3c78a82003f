// A page of the app's own takes only the modules that it needs, in two bundles: one for its first screens, one for later.
import { namesReadAtLoad } from "./compile.js";

/**
 * Gives the names for each bundle, and by name the modules with those imports marked as lazy that load only when they are
 * used: what comes later, and all but `core`, whose modules count on what the others publish.
 */
export function splitForPage(modules, core, wanted, isForLater) {
  const all = neededToDraw([...core, ...wanted], modules);
  const canWait = new Map([...all].map((name) => [name, importsReadLater(modules.get(name))]));
  const later = new Set([...all].filter(isForLater));
  // With a module go those that need it as they load.
  for (const gone of later) {
    for (const name of all) {
      const { imports } = modules.get(name);
      if (imports.some((entry) => entry.target === gone && !canWait.get(name).includes(entry))) later.add(name);
    }
  }
  const first = neededToDraw([...core, ...wanted], modules, later);
  const markLazy = (name) => {
    const isLazy = (entry) => canWait.get(name).includes(entry) && (later.has(entry.target) || !core.has(entry.target));
    const module = modules.get(name);
    return { ...module, imports: module.imports.map((entry) => ({ ...entry, lazy: isLazy(entry) })) };
  };
  return {
    first: [...first],
    rest: [...all].filter((name) => !first.has(name)),
    lazy: new Map([...all].map((name) => [name, markLazy(name)])),
  };
}

function importsReadLater(module) {
  const read = namesReadAtLoad(module);
  return module.imports.filter(({ local }) => local && !read.has(local));
}

/** What modules need, with the renderers that their controls find by name. */
function neededToDraw(wanted, modules, excluded = new Set()) {
  const names = new Set(wanted.filter((name) => !excluded.has(name)));
  for (const name of names) {
    const { imports, source } = modules.get(name);
    const named = /\brenderer: "([\w.]+)"/.exec(source)?.[1].replaceAll(".", "/");
    const others = [...imports.map(({ target }) => target), named ?? `${name}Renderer`];
    for (const other of others) if (modules.has(other) && !excluded.has(other)) names.add(other);
  }
  return names;
}
