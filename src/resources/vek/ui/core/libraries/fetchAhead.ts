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
  library(name: string, seen = new Set<string>()): void {
    const folder = vek.util.getResourceName(name, "");
    const isBundled = configuration.preload === "sync" || configuration.preload === "async";
    if (!isBundled || seen.has(name) || vek.util.isResourceLoaded(`${folder}/library.js`)) return;
    if (!vek.util.isResourceLoaded(TABLE)) return;
    seen.add(name);
    const needs = vek.util.loadResource<Record<string, Needs>>(TABLE)[name];
    if (!needs) return;
    fetchAhead.module(`${folder}/library-preload`);
    for (const library of needs.libraries) fetchAhead.library(library, seen);
    for (const module of needs.packages) fetchAhead.module(module);
    if (needs.hasSheet && !configuration.preloadLibCss.includes(name)) fetchAhead.sheet(themes.sheetOf(name));
  },
};

export default fetchAhead;
