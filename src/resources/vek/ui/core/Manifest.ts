// biome-ignore-all lint/suspicious/noExplicitAny: each entry is read by the part that knows its form.
import ResourceBundle from "vek.util.ResourceBundle";
import Version from "vek.util.Version";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import log from "vek.util.log";
import resources from "vek.util.resources";
import script from "vek.util.script";
import Configuration from "./Configuration";
import resolveUri from "./components/resolveUri";
import libraries from "./libraries/libraries";

export type Descriptor = Record<string, any>;

interface Options {
  componentName?: string;
  /** The descriptor's folder; by default the component's. */
  baseUrl?: string;
  /** False leaves the text placeholders as they are. */
  process?: boolean;
}

interface LoadOptions {
  manifestUrl: string;
  componentName?: string;
  async?: boolean;
  failOnError?: boolean;
}

interface Manifest extends Declared<typeof manifestClass> {
  _oRawManifest: Descriptor;
  _oManifest: Descriptor | undefined;
  _bProcess: boolean;
  _sComponentName: string | undefined;
  _oBaseUri: URL | undefined;
}

const PLACEHOLDER = /\{\{([^{}]+)\}\}/g;

const manifestClass = defineClass("vek.ui.core.Manifest").extends(
  BaseObject,
  {},
  {
    constructor: function (this: Manifest, descriptor: Descriptor, options: Options = {}) {
      BaseObject.call(this);
      this._oRawManifest = descriptor;
      this._bProcess = options.process !== false;
      this._sComponentName = options.componentName;
      const name = this.getComponentName();
      const base = options.baseUrl || (name && vek.util.getModulePath(name, "/"));
      this._oBaseUri = base ? new URL(base, document.baseURI) : undefined;
      this._oManifest = this._bProcess ? undefined : descriptor;
      listLocales(this);
    },

    getComponentName(): string {
      const raw = this._oRawManifest;
      return this._sComponentName || raw?.["vek.pelto"]?.componentName || raw?.["vek.app"]?.id;
    },

    getRawJson(): Descriptor {
      return this._oRawManifest;
    },

    /** The descriptor with texts in place of `{{key}}`. */
    getJson(): Descriptor {
      let bundle: ResourceBundle | undefined;
      this._oManifest ??= fillIn(this._oRawManifest, (key) => {
        bundle ??= resources({ url: this._getTextsUrl() });
        return bundle.getText(key);
      });
      return this._oManifest as Descriptor;
    },

    /** Spares `getJson` a request that holds up the page. */
    async loadTexts(): Promise<void> {
      if (this._oManifest || JSON.stringify(this._oRawManifest).search(PLACEHOLDER) < 0) return;
      const bundle = await resources({ url: this._getTextsUrl(), async: true });
      this._oManifest ??= fillIn(this._oRawManifest, (key) => bundle.getText(key));
    },

    _getTextsUrl(): string {
      return this.resolveUri(this._oRawManifest["vek.app"]?.i18n || "i18n/i18n.properties");
    },

    /** @param key A namespace such as "vek.app", or a path such as "/vek.app/title". */
    getEntry(key: string): any {
      const where = `Component: ${this.getComponentName()}`;
      if (!key || key.indexOf(".") <= 0) {
        log.warning(
          `Manifest entries with keys without namespace prefix can not be read via getEntry. Key: ${key}, ${where}`,
        );
        return null;
      }
      if (key.startsWith("/")) {
        const step = (entry: any, name: string) => (entry && Object.hasOwn(entry, name) ? entry[name] : undefined);
        return key.slice(1).split("/").reduce(step, this.getJson());
      }
      const entry = this.getJson()?.[key];
      if (entry === undefined || script.isPlainObject(entry)) return entry;
      log.warning(`Manifest entry with key '${key}' must be an object. ${where}`);
      return null;
    },

    resolveUri(uri: string | URL): string {
      return resolveUri(uri, this._oBaseUri ?? "");
    },

    init(): void {
      this.checkPeltoVersion();
      this.defineResourceRoots();
      this.loadDependencies();
      this.loadIncludes();
    },

    /** Only in debug mode, since it costs a request. */
    checkPeltoVersion(): void {
      const minimum = this.getEntry("/vek.pelto/dependencies/minPeltoVersion");
      if (!minimum || !log.isLoggable(log.Level.WARNING) || !Configuration.current.getDebug()) return;
      const subject = `Component "${this.getComponentName()}"`;
      vek.ui.getVersionInfo({ async: true }).then(
        (info) => {
          const running = Version(String(info?.version));
          if (running.compareTo(minimum) >= 0) return;
          log.warning(`${subject} requires at least version "${Version(minimum)}" but running on "${running}"!`);
        },
        (error) => log.warning(`The validation of the version for ${subject} failed! Reasion: ${error}`),
      );
    },

    defineResourceRoots(): void {
      for (const [prefix, url] of Object.entries<string>(this.getEntry("/vek.pelto/resourceRoots") ?? {})) {
        if (resolveUri.isAbsolute(url)) {
          const message = `Resource root for "${prefix}" is absolute and therefore won't be registered! "${url}"`;
          log.error(message, this.getComponentName());
        } else {
          vek.util.registerModulePath(prefix, this.resolveUri(url));
        }
      }
    },

    loadDependencies(): void {
      for (const library of this._getEagerDependencies("libs")) {
        noteLoading(this, "library", library);
        libraries.loadLibrary(library);
      }
      for (const name of this._getEagerDependencies("components")) {
        noteLoading(this, "component", `${name}.Component`);
        vek.ui.component.load({ name });
      }
    },

    _getEagerDependencies(kind: "libs" | "components"): string[] {
      const declared = this.getEntry(`/vek.pelto/dependencies/${kind}`) ?? {};
      return Object.keys(declared).filter((name) => !declared[name]?.lazy);
    },

    loadIncludes(): void {
      for (const module of this._getScripts()) {
        noteLoading(this, "JS", module);
        vek.ui.requireSync(module);
      }
      for (const { address, id } of this._getSheets()) {
        noteLoading(this, "CSS", address);
        vek.util.includeStyleSheet(address, id);
      }
    },

    /** The included style sheets. */
    _getSheets(): { address: string; id?: string }[] {
      const { css = [] }: { css?: { uri?: string; id?: string }[] } = this.getEntry("/vek.pelto/resources") ?? {};
      return css.flatMap(({ uri, id }) => (uri ? { address: this.resolveUri(uri), id } : []));
    },

    /** The included scripts, as modules. */
    _getScripts(): string[] {
      const { js = [] }: { js?: { uri?: string }[] } = this.getEntry("/vek.pelto/resources") ?? {};
      const paths = js.map(({ uri }) => /^\/?(.*)\.js$/i.exec(uri ?? "")?.[1]).filter(Boolean);
      return paths.map((path) => `${this.getComponentName().replaceAll(".", "/")}/${path}`);
    },

    exit(): void {},
  },
);

/** The texts of a descriptor loaded this way keep their placeholders: the server is asked for the language. */
function load(options: LoadOptions & { async: true }): Promise<Manifest>;
function load(options: LoadOptions & { async?: false }): Manifest;
function load(options: LoadOptions): Manifest | Promise<Manifest>;
function load({ manifestUrl: url, componentName, async, failOnError }: LoadOptions): Manifest | Promise<Manifest> {
  log.info(`Loading manifest via URL: ${url}`);
  const headers = { "Accept-Language": Configuration.current.getLanguageTag() };
  const loaded = vek.util.loadResource({ url, dataType: "json", headers, async, failOnError });
  const wrap = (descriptor: Descriptor) => new manifestClass(descriptor, { componentName, process: false });
  return async ? loaded.then(wrap) : wrap(loaded);
}

/** The descriptor of an app or a library: the content of its manifest.json. */
const Manifest = Object.assign(manifestClass, { load, _resolveUriRelativeTo: resolveUri });

/** An app may name the locales of its texts, so that no page asks for others. */
function listLocales(manifest: Manifest): void {
  const { "vek.app": app, "vek.pelto": pelto } = manifest._oRawManifest ?? {};
  if (!Array.isArray(app?.locales)) return;
  const files = Object.values<any>(pelto?.models ?? {}).map((model) => model?.uri);
  const texts = files.filter((file) => /\.properties$/.test(file)).map((file) => manifest.resolveUri(file));
  for (const url of [manifest._getTextsUrl(), ...texts]) ResourceBundle.listLocales(url, app.locales);
}

const fillIn = (descriptor: Descriptor, getText: (key: string) => string): Descriptor =>
  mapTexts(descriptor, (text) => text.replace(PLACEHOLDER, (_placeholder, key) => getText(key)));

function mapTexts(value: any, change: (text: string) => string): any {
  if (typeof value === "string") return change(value);
  if (Array.isArray(value)) return value.map((entry) => mapTexts(entry, change));
  if (!script.isPlainObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, mapTexts(entry, change)]));
}

function noteLoading(manifest: Manifest, kind: string, name: string): void {
  log.info(`Component "${manifest.getComponentName()}" is loading ${kind}: "${name}"`);
}

declare global {
  interface VekTypes {
    "vek.ui.core.Manifest": Manifest;
  }
}

export default Manifest;
