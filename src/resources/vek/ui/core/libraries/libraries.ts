import DataType from "vek/ui/base/DataType";
import "vek/ui/Global";
import type ResourceBundle from "vek.util.ResourceBundle";
import modules from "vek/ui/loader/modules";
import scriptTags from "vek/ui/loader/scriptTags";
import log from "vek.util.log";
import resources from "vek.util.resources";
import Configuration from "../Configuration";
import coreEvents from "../coreEvents";
import runAll from "../rendering/runAll";
import themes from "../theming/themes";
import libraryInfo, { type GivenInfo, type LibraryInfo } from "./libraryInfo";
import preloader, { type LibrarySpecifier } from "./preloader";

export interface LoadOptions {
  async?: boolean;
  /** Fetch the bundles, but don't run the libraries. */
  preloadOnly?: boolean;
}

const COMPONENT = "vek.ui.core.Core.initLibrary()";
const BUILT_IN_TYPES = ["any", "boolean", "float", "int", "string", "object", "void"];

const configuration = Configuration.current;
const mLibraries: Record<string, LibraryInfo> = {};
const initialized = new Set<string>();
const bundles = new Map<string, ResourceBundle>();

const isPreloading = () => configuration.preload === "sync" || configuration.preload === "async";

/** Loads a library at once, from the given folder if there is one. */
function loadLibrary(name: string, url?: string): LibraryInfo {
  if (initialized.has(name)) return mLibraries[name];
  if (url) vek.util.registerModulePath(name, url);
  if (configuration["xx-loadAllMode"] && !vek.util.isDeclared(`${name}.library`)) {
    log.debug(`load all-in-one file ${name}.library-all`);
    vek.util.require(`${name}.library-all`);
  } else if (isPreloading()) {
    preloader.preloadSync(name);
  }
  vek.util.require(`${name}.library`);
  // A library that is still loading, because it has asked for one that needs it, registers itself later.
  const hasRun = modules.get(vek.util.getResourceName(name, "/library"))?.state === "loaded";
  if (hasRun && !initialized.has(name)) {
    log.warning(`library ${name} didn't initialize itself`);
    initLibrary(name);
  }
  return mLibraries[name];
}

/** One that fails keeps no other from loading. Its error is thrown afterwards. */
function loadLibraries(libraries: LibrarySpecifier[], options: LoadOptions & { async: false }): undefined;
function loadLibraries(libraries: LibrarySpecifier[], options?: LoadOptions): Promise<void>;
function loadLibraries(libraries: LibrarySpecifier[], options: LoadOptions = {}): Promise<void> | undefined {
  const bundled = isPreloading() ? libraries : [];
  const run = options.preloadOnly
    ? []
    : libraries.map((library) =>
        vek.util.getResourceName(typeof library === "string" ? library : library.name, "/library"),
      );
  if (options.async !== false) {
    // Without a bundle, its modules come one by one.
    return Promise.all(bundled.map((library) => preloader.preload(library))).then(async () => {
      const seen = new Set<string>();
      const fetched = await Promise.allSettled(run.map((module) => scriptTags.loadAll(module, seen)));
      runAll(run.entries(), ([index, module]) => {
        const result = fetched[index];
        if (result.status === "rejected") throw result.reason;
        vek.ui.requireSync(module);
      });
    });
  }
  for (const library of bundled) preloader.preloadSync(library);
  runAll(run, vek.ui.requireSync);
  return undefined;
}

/** Registers a library, once. Its own module calls this. */
function initLibrary(given: GivenInfo | string): void {
  const isBare = typeof given === "string";
  const name = isBare ? given : given?.name;
  if (isBare) {
    log.warning(`[Deprecated] library ${name} uses old fashioned initLibrary() call (rebuild with newest generator)`);
  }
  if (!name || initialized.has(name)) return;
  log.debug(`Analyzing Library ${name}`, null, COMPONENT);

  const before = mLibraries[name];
  initialized.add(name);
  try {
    vek.ui.namespace(name);
    mLibraries[name] = libraryInfo.merge(before ?? libraryInfo.create(name), isBare ? { name } : given);
    if (isBare) libraryInfo.readLegacyFile(mLibraries[name]);
    register(mLibraries[name]);
  } catch (error) {
    initialized.delete(name);
    if (!before) delete mLibraries[name];
    throw error;
  }
  coreEvents.fireEvent("LibraryChanged", { name, stereotype: "library", operation: "add", metadata: mLibraries[name] });
}

function register(info: LibraryInfo): void {
  const { name } = info;
  for (const dependency of info.dependencies) {
    log.debug(`resolve Dependencies to ${dependency}`, null, COMPONENT);
    if (initialized.has(dependency)) continue;
    log.warning(`Dependency from ${name} to ${dependency} has not been resolved by library itself`, null, COMPONENT);
    loadLibrary(dependency);
  }

  DataType.registerInterfaceTypes(info.interfaces);
  for (const type of info.types.filter((candidate) => !BUILT_IN_TYPES.includes(candidate))) {
    vek.util.declare(type);
    vek.ui.namespace(type);
  }
  for (const className of [...info.controls, ...info.elements]) vek.ui.lazyRequire(className, "new extend getMetadata");

  if (!info.noLibraryCSS) {
    themes._ensureThemeRoot(name, configuration.getTheme());
    if (!configuration.preloadLibCss.includes(name)) themes.includeLibraryTheme(name);
  }
  info.sName = name;
  info.aControls = info.controls;

  if (!vek.util.isDeclared(`${name}.library`)) {
    log.warning(`Library Module ${name}.library not loaded automatically`, null, COMPONENT);
    vek.util.require(`${name}.library`);
  }
}

const textsOf = (library: string, locale: string) => ({
  url: vek.ui.resource(library, "messagebundle.properties"),
  locale,
  includeInfo: configuration.getOriginInfo(),
});

/** Loads and registers libraries, and knows their texts. */
const libraries = {
  mLibraries,
  loadLibrary,
  loadLibraries,
  initLibrary,

  getLoadedLibraries: (): Record<string, LibraryInfo> => ({ ...mLibraries }),

  /** The texts of "messagebundle.properties" in the library's folder, by default in the current language. */
  getLibraryResourceBundle(library = "vek.ui.core", locale = configuration.getLanguage()): ResourceBundle {
    const key = `${library} ${locale}`;
    if (!bundles.has(key)) bundles.set(key, resources(textsOf(library, locale)));
    return bundles.get(key) as ResourceBundle;
  },

  /** Fetches the texts in the current language, so that nothing has to wait for them later. */
  async _loadTexts(library: string): Promise<void> {
    const locale = configuration.getLanguage();
    bundles.set(`${library} ${locale}`, await resources({ ...textsOf(library, locale), async: true }));
  },
};

export default libraries;
