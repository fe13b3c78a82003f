// biome-ignore-all lint/suspicious/noExplicitAny: each entry is read by the part that knows its form.
import callable from "vek/ui/base/callable";
import ManagedObjectMetadata from "vek/ui/base/ManagedObjectMetadata";
import type { ClassInfo } from "vek/ui/base/Metadata";
import type { LoadError } from "vek/ui/loader/request";
import log from "vek.util.log";
import objects from "vek.util.objects";
import script from "vek.util.script";
import CustomizingConfiguration, { type Customizing } from "./CustomizingConfiguration";
import convertLegacyMetadata from "./components/convertLegacyMetadata";
import earlyManifests from "./components/earlyManifests";
import Manifest, { type Descriptor } from "./Manifest";

const BASE_CLASSES = ["vek.ui.core.Component", "vek.ui.core.UIComponent"];

/** Gives a component class its descriptor, and switches its customizing on while it has instances. */
class ComponentMetadata extends ManagedObjectMetadata {
  declare _sComponentName: string;
  declare _oManifest: Manifest;
  declare _oStaticInfo: Record<string, any>;
  declare _bInitialized: boolean;
  declare _iInstanceCount: number;

  /** The metadata may be a text that says where it is. */
  static preprocessClassInfo(classInfo: any): any {
    if (typeof classInfo?.metadata === "string") classInfo.metadata = { _src: classInfo.metadata };
    return classInfo;
  }

  applySettings(classInfo: ClassInfo<any>): void {
    const declared = classInfo.metadata;
    const name = this.getName().replace(/\.?[^.]*$/, "");
    this._sComponentName = name;
    if (declared._src) Object.assign(declared, this._loadMetadata(declared._src));
    super.applySettings(classInfo);
    this._bInitialized = false;
    this._iInstanceCount = 0;

    declared.__metadataVersion = declared.manifest ? 2 : 1;
    const descriptor =
      (declared.manifest === "json"
        ? (earlyManifests.take(name) ?? this._loadFile("manifest", "manifest.json"))
        : declared.manifest) || {};
    descriptor.name ||= this.getName();
    descriptor["vek.app"] ||= { id: name };
    descriptor["vek.pelto"] ||= {};
    if (!this.isBaseClass()) descriptor["vek.pelto"].extends ||= {};
    convertLegacyMetadata(declared, descriptor);
    this._oStaticInfo = declared;
    this._oManifest = new Manifest(descriptor, { componentName: name, process: Boolean(declared.manifest) });
  }

  _loadMetadata(source: string): Descriptor | undefined {
    const className = this.getName();
    if (source === "component.json") {
      log.warning(
        `Usage of declaration "metadata: 'component.json'" is deprecated (component ${className}). Use "metadata: 'json'" instead.`,
      );
    } else if (source !== "json") {
      throw new Error(
        `Invalid metadata declaration for component ${className}: "${source}"! Use "metadata: 'json'" to load metadata from component.json.`,
      );
    }
    return this._loadFile("metadata", "component.json");
  }

  _loadFile(kind: string, file: string): Descriptor | undefined {
    const path = `${this._sComponentName.replaceAll(".", "/")}/${file}`;
    log.info(`The ${kind} of the component ${this.getName()} is loaded from file ${path}.`);
    try {
      return vek.util.loadResource(path, { dataType: "json" });
    } catch (error) {
      if (isLost(error)) {
        // The module runs again with the next try, which finds it. Without it, the app would be dead as long as the page lives.
        objects.setObject(this.getName(), undefined);
        throw error;
      }
      log.error(`Failed to load component ${kind} from "${path}" (component ${this.getName()})! Reason: ${error}`);
      return undefined;
    }
  }

  /** Loads what the descriptors of the class and its ancestors need, once. */
  init(): void {
    if (this._bInitialized) return;
    this._getComponentParent()?.init();
    this._oManifest.init();
    this._bInitialized = true;
  }

  exit(): void {
    if (!this._bInitialized) return;
    this._getComponentParent()?.exit();
    this._oManifest.exit();
    this._bInitialized = false;
  }

  onInitComponent(): void {
    if (this._iInstanceCount === 0 && !script.isEmptyObject(this.getCustomizing())) {
      CustomizingConfiguration.activateForComponent(this._sComponentName);
    }
    this._iInstanceCount++;
  }

  onExitComponent(): void {
    this._iInstanceCount = Math.max(this._iInstanceCount - 1, 0);
    if (this._iInstanceCount === 0) CustomizingConfiguration.deactivateForComponent(this._sComponentName);
  }

  isBaseClass(): boolean {
    return BASE_CLASSES.includes(this.getName());
  }

  getComponentName(): string {
    return this._sComponentName;
  }

  /** 2 for a class that declares a `manifest`, 1 for one that does not. */
  getMetadataVersion(): number {
    return this._oStaticInfo.__metadataVersion;
  }

  getManifestObject(): Manifest {
    return this._oManifest;
  }

  getManifest(): Descriptor {
    return this._oManifest.getJson();
  }

  getRawManifest(): Descriptor {
    return this._oManifest.getRawJson();
  }

  /** @deprecated */
  _getManifest(): Descriptor {
    log.warning("ComponentMetadata#_getManifest: do not use deprecated functions anymore!");
    return this.getManifest();
  }

  /** @deprecated */
  _getRawManifest(): Descriptor {
    log.warning("ComponentMetadata#_getRawManifest: do not use deprecated functions anymore!");
    return this.getRawManifest();
  }

  /** @param merged Lays the entry over those of the ancestors. A record that comes back is a copy. */
  getManifestEntry(key: string, merged?: boolean): any {
    return this._readEntry(this._oManifest, key, merged);
  }

  _readEntry(manifest: Manifest, key: string, merged?: boolean): any {
    const own = manifest.getEntry(key);
    if (own !== undefined && !script.isPlainObject(own)) return own;
    const inherited = merged ? this._getComponentParent()?.getManifestEntry(key, true) : undefined;
    if (!own) return inherited;
    return script.deepExtend({}, script.isPlainObject(inherited) ? inherited : {}, own);
  }

  getCustomizing(): Customizing | undefined {
    return this.getManifestEntry("/vek.pelto/extends/extensions", true);
  }

  getConfig(): Record<string, any> {
    return this.getManifestEntry("/vek.pelto/config", true) ?? {};
  }

  handleValidation(): boolean | undefined {
    return this.getManifestEntry("/vek.pelto/handleValidation", true);
  }

  _getComponentParent(): ComponentMetadata | undefined {
    const parent = this.getParent();
    return parent instanceof ComponentMetadata ? parent : undefined;
  }

  /** This metadata as seen by a component that was made from a descriptor of its own. */
  _createProxy(manifest: Manifest): ComponentMetadata {
    const own: Record<string | symbol, unknown> = {
      _oMetadata: this,
      _oManifest: manifest,
      getManifest: () => manifest.getJson(),
      getManifestEntry: (key: string, merged?: boolean) => this._readEntry(manifest, key, merged),
      getMetadataVersion: () => 2,
      handleValidation: () => this._readEntry(manifest, "/vek.pelto/handleValidation", true),
    };
    return new Proxy(this, {
      get(metadata, key) {
        if (Object.hasOwn(own, key)) return own[key];
        const member = Reflect.get(metadata, key);
        const isMethod = typeof member === "function" && key !== "constructor" && !Object.hasOwn(metadata, key);
        return isMethod ? member.bind(metadata) : member;
      },
    });
  }
}

/** The file may yet come. An installed app's own have no status, and what is missing there never does. */
const isLost = (error: unknown): boolean => {
  const { loadError, statusCode } = error as Partial<LoadError>;
  return Boolean(loadError) && statusCode !== 404 && location.protocol !== "file:";
};

const Callable = callable(ComponentMetadata);
type Callable = ComponentMetadata;

export default Callable;
