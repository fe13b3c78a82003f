import Configuration from "../Configuration";
import themes from "../theming/themes";

/** What a library's start asks for, beside its own bundle. */
interface Needs {
  libraries: string[];
  /** Module names. */
  packages: string[];
  hasSheet: boolean;
}

/** By library; the build writes it. */
const TABLE = "vek/ui/core/needs.json";

const configuration = Configuration.current;
const fetched = new Set<string>();

function fetchFile(url: string, as: "script" | "style"): void {
  if (fetched.has(url)) return;
  fetched.add(url);
  document.head.append(Object.assign(document.createElement("link"), { rel: "preload", as, href: url }));
}

/**
 * Has the browser fetch side by side what tags will ask for one after the other, each when the former has come: a second
 * each on a bad line.
 */
const fetchAhead = {
  module(name: string): void {
    if (!vek.util.isResourceLoaded(`${name}.js`)) fetchFile(vek.util.getResourcePath(`${name}.js`), "script");
  },

  sheet(url: string): void {
    fetchFile(url, "style");
  },

  /** With all that it needs. */
  library(name: string): void {
    for (const library of fetchAhead.listMissing(name)) {
      const { packages, hasSheet } = needsOf(library) as Needs;
      for (const module of [`${folderOf(library)}/library-preload`, ...packages]) fetchAhead.module(module);
      if (hasSheet && !configuration.preloadLibCss.includes(library)) themes.includeLibraryTheme(library);
    }
  },

  /** The bundled libraries that have yet to come for this one, each behind those on which it builds. */
  listMissing(name: string, seen = new Set<string>()): string[] {
    const isBundled = configuration.preload === "sync" || configuration.preload === "async";
    const needs = needsOf(name);
    if (!isBundled || !needs || seen.has(name) || vek.util.isResourceLoaded(`${folderOf(name)}/library.js`)) return [];
    seen.add(name);
    return [...needs.libraries.flatMap((other) => fetchAhead.listMissing(other, seen)), name];
  },
};

const folderOf = (library: string) => vek.util.getResourceName(library, "");

const needsOf = (library: string): Needs | undefined =>
  vek.util.isResourceLoaded(TABLE) ? vek.util.loadResource<Record<string, Needs>>(TABLE)[library] : undefined;

export default fetchAhead;
