import type { LoadError } from "vek/ui/loader/request";
import type { PreloadBundle } from "vek/ui/loader/resources";
import log from "vek.util.log";
import fetchAhead from "./fetchAhead";

/** `json` true: the library has only the JSON bundle; false: only the script bundle; `none`: neither. */
export type LibrarySpecifier = string | { name: string; json?: boolean; none?: boolean };

type FileType = "js" | "json" | "both" | "none";

interface Status {
  pending: boolean;
  async: boolean;
  /** Of the library's own bundle, not of those that it names. */
  dependencies: Promise<string[]>;
}

const statuses = new Map<string, Status>();

const folderOf = (library: string) => library.replaceAll(".", "/");

/** Fetches the bundles of libraries and of their dependencies, so that their modules need no further requests. */
const preloader = {
  /** Settles once all bundles are in; `seen` ends the walk where libraries need each other. */
  async preload(library: LibrarySpecifier, seen = new Set<string>()): Promise<void> {
    const [name, type] = normalize(library);
    if (seen.has(name) || (!statuses.has(name) && isNeedless(name, type))) return;
    seen.add(name);
    if (type !== "json") fetchAhead.library(name);
    const status = statuses.get(name) ?? { pending: true, async: true, dependencies: fetchBundle(name, type) };
    statuses.set(name, status);
    await Promise.all((await status.dependencies).map((next) => preloader.preload(next, seen)));
    status.pending = false;
  },

  preloadSync(library: LibrarySpecifier): void {
    const [name, type] = normalize(library);
    const known = statuses.get(name);
    if (isNeedless(name, type) || known?.pending === false) return;
    if (known?.async === false) {
      log.warning(`request to load ${name} synchronously while sync loading is pending (cycle, ignored)`);
      return;
    }
    if (known) {
      log.warning(
        `request to load ${name} synchronously while async loading is pending; this causes a duplicate request and should be avoided by caller`,
      );
    }
    const status = { pending: true, async: false, dependencies: Promise.resolve([]) };
    statuses.set(name, status);
    for (const next of fetchBundleSync(name, type)) preloader.preloadSync(next);
    status.pending = false;
  },

  /** Those that the manifest, if a bundle has brought it, does not mark as lazy. */
  dependenciesOf(library: string): string[] {
    const name = `${folderOf(library)}/manifest.json`;
    if (!vek.util.isResourceLoaded(name)) return [];
    const manifest = vek.util.loadResource(name, { failOnError: false });
    const libs: Record<string, { lazy?: boolean }> = manifest?.["vek.pelto"]?.dependencies?.libs ?? {};
    return Object.keys(libs).filter((dependency) => !libs[dependency]?.lazy);
  },
};

function normalize(library: LibrarySpecifier): [string, FileType] {
  if (typeof library === "string") return [library, "both"];
  const { name, json, none } = library;
  return [name, none ? "none" : json === undefined ? "both" : json ? "json" : "js"];
}

/** The bootstrap file carries the core library's own module, but not the rest of it. */
const isNeedless = (library: string, type: FileType) =>
  type === "none" ||
  vek.util.isResourceLoaded(`${folderOf(library)}/${library === "vek.ui.core" ? "library-preload" : "library"}.js`);

async function fetchBundle(library: string, type: FileType): Promise<string[]> {
  if (type !== "json") {
    const script = `${folderOf(library)}/library-preload.js`;
    try {
      await vek.util._loadJSResourceAsync(script);
      return preloader.dependenciesOf(library);
    } catch (error) {
      if (type === "js") return [];
      log.error(`failed to load '${script}' (${(error as Error).message}), falling back to library-preload.json`);
    }
  }
  const url = jsonUrlOf(library);
  try {
    return registerJson(await vek.util.loadResource({ url, async: true }), url);
  } catch (error) {
    return goWithout(library, error);
  }
}

function fetchBundleSync(library: string, type: FileType): string[] {
  if (type !== "json") {
    const module = `${folderOf(library)}/library-preload`;
    try {
      vek.ui.requireSync(module);
      return preloader.dependenciesOf(library);
    } catch (error) {
      log.error(`failed to load '${module}' (${(error as Error).message})`);
      if (type === "js" || !(error as LoadError).loadError) return [];
    }
  }
  const url = jsonUrlOf(library);
  try {
    return registerJson(vek.util.loadResource({ url }), url);
  } catch (error) {
    return goWithout(library, error);
  }
}

const jsonUrlOf = (library: string) => vek.util.getModulePath(`${library}.library-preload`, ".json");

function registerJson(bundle: PreloadBundle, url: string): string[] {
  vek.util.registerPreloadedModules({ ...bundle, url });
  const { dependencies } = bundle;
  return Array.isArray(dependencies) ? dependencies.map((name) => name.replace(/\.library-preload$/, "")) : [];
}

/** The next attempt asks for the bundles again: the connection may have been lost. */
function goWithout(library: string, failure: unknown): string[] {
  const { error, message } = failure as LoadError;
  log.error(`failed to load '${jsonUrlOf(library)}': ${error || message}`);
  statuses.delete(library);
  return [];
}

export default preloader;
