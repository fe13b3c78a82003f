import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import log from "vek.util.log";
import eventAccessors from "../eventAccessors";
import type { Value } from "../types";
import failures from "./client/failures";
import type { Failure } from "./client/records";
import loadDocument, { type LoadSettings } from "./metadata/loadDocument";
import readMetadata from "./metadata/readMetadata";
import SchemaIndex, { type Kind } from "./metadata/SchemaIndex";
import type { EntitySet, EntityType, FunctionImport, Named, Property, ServiceMetadata } from "./metadata/schema";

export interface MetadataSettings extends LoadSettings {
  /** The namespaces for prefixes such as "vek", where they are not those that the document declares. */
  namespaces?: Record<string, string>;
  async?: boolean;
}

interface ODataMetadata extends Declared<typeof ODataMetadata> {
  sUrl: string;
  oMetadata?: ServiceMetadata;
  sMetadataBody?: string;
  mNamespaces: Record<string, string>;
  bFailed: boolean;
  pLoaded: Promise<void>;
  /** The latest attempt to load, which is rejected if it fails. */
  pAttempt: Promise<void>;
  _oSettings: LoadSettings;
  _oIndex: SchemaIndex;
  _fnLoaded: () => void;
}

const V4_HINT = 'In the manifest, its data source needs "settings": { "odataVersion": "4.0" }';

/** The `$metadata` of an OData V2 service. Lookups find nothing until it has loaded. */
const ODataMetadata = defineClass("vek.ui.model.odata.ODataMetadata").extends(
  EventProvider,
  {},
  {
    constructor: function (this: ODataMetadata, url: string, settings: MetadataSettings = {}) {
      EventProvider.call(this);
      const { user, password, withCredentials, headers, namespaces } = settings;
      this.sUrl = url;
      this.mNamespaces = { ...namespaces };
      this._oSettings = { user, password, withCredentials, headers: { ...headers } };
      this._oIndex = SchemaIndex.of();
      this.pLoaded = new Promise((resolve) => {
        this._fnLoaded = resolve;
      });
      this.refresh();
    },

    ...eventAccessors({ Failed: "failed" }),

    /** Waits through failed attempts, so that what depends on it goes on once `refresh` succeeds. */
    loaded(): Promise<void> {
      return this.pLoaded;
    },

    isLoaded(): boolean {
      return !!this.oMetadata;
    },

    isFailed(): boolean {
      return this.bFailed;
    },

    refresh(): Promise<void> {
      this.bFailed = false;
      this.pAttempt = load(this, this.sUrl).then(({ document, text }) => {
        this.oMetadata = document;
        this.sMetadataBody = text;
        this._oIndex = SchemaIndex.of(document);
        this._fnLoaded();
        if (document.version?.startsWith("4")) log.error(`${this.sUrl} is that of an OData V4 service. ${V4_HINT}`);
      });
      this.pAttempt.catch((failure: Failure) => {
        this.bFailed = true;
        log.error(`Could not load ${this.sUrl}: ${failures.toText(failure)}`, undefined, this.getMetadata().getName());
        this.fireFailed(failures.toError(failure));
      });
      return this.pAttempt;
    },

    /** Adds the schemas of further documents. */
    async _addUrl(urls: string[]): Promise<{ entitySets: EntitySet[]; metadataString: string }[]> {
      const loaded = await Promise.all(urls.map((url) => load(this, url)));
      await this.loaded();
      return loaded.map(({ document, text }) => {
        const schemas = document.dataServices.schema;
        this.oMetadata?.dataServices.schema.push(...schemas);
        this._oIndex.add(schemas);
        return { entitySets: SchemaIndex.of(document).entitySets(), metadataString: text };
      });
    },

    getServiceMetadata(): ServiceMetadata | undefined {
      return this.oMetadata;
    },

    _getEntityTypeByPath(path?: string): EntityType | undefined {
      return path ? this._oIndex.entityTypeAt(path) : undefined;
    },

    _getEntityTypeByName(qualifiedName?: string): EntityType | undefined {
      return this._oIndex.find("entityType", qualifiedName);
    },

    _getEntityTypeByNavProperty(type: EntityType, name: string): EntityType | undefined {
      return this._getEntityTypeByName(this._oIndex.associationEnd(type, name)?.type);
    },

    _getNavigationPropertyNames(type?: EntityType): string[] {
      return type?.navigationProperty?.map(({ name }) => name) ?? [];
    },

    _getPropertyMetadata(type: EntityType | undefined, path: string): Property | undefined {
      return this._oIndex.property(type, path);
    },

    _getEntitySetByPath(path: string): EntitySet | undefined {
      const [first = ""] = SchemaIndex.namesIn(path);
      const [set, type] = [this._oIndex.entitySet(first), this._getEntityTypeByPath(path)];
      return set && set.entityType === type?.entityType ? set : this._getEntitySetByType(type);
    },

    _getEntitySetByType(type?: EntityType): EntitySet | undefined {
      return this._oIndex.entitySets().find(({ entityType }) => entityType === type?.entityType);
    },

    _getFunctionImportMetadata(name: string, method: string): FunctionImport | undefined {
      return this._oIndex.functionImports(name).find(({ httpMethod = method }) => httpMethod === method);
    },

    _getObjectMetadata(kind: Kind, name: string, namespace: string): Named | undefined {
      return this._oIndex.find(kind, `${namespace}.${name}`);
    },

    _splitName(qualifiedName: string): { name: string; namespace: string } {
      const dot = qualifiedName.lastIndexOf(".");
      return { name: qualifiedName.slice(dot + 1), namespace: qualifiedName.slice(0, Math.max(dot, 0)) };
    },

    /** Whether a data path ends at an entity set, or at a navigation property to many. */
    _isCollection(path: string): boolean {
      if (path.endsWith(")")) return false;
      const names = SchemaIndex.namesIn(path);
      const last = names.pop() ?? "";
      if (!names.length) return !!this._oIndex.entitySet(last);
      return this._oIndex.associationEnd(this._getEntityTypeByPath(names.join("/")), last)?.multiplicity === "*";
    },

    /** An attribute by a data path, "/Products(1)/Price/#@vek:unit", or by a type, "/#Product/Price/@vek:unit". */
    _getAnnotation(path: string): Value {
      const [dataPath, metaPath] = path.split("/#");
      const [place, attribute] = metaPath.split("@");
      const [first, ...steps] = SchemaIndex.namesIn(`${dataPath}/${place}`);
      const type = dataPath ? this._getEntityTypeByPath(first) : findType(this, first);
      const holder = steps.length ? this._getPropertyMetadata(type, steps.join("/")) : type;
      if (!attribute) return holder;
      const [name, prefix] = attribute.split(":").reverse();
      if (!prefix) return holder?.[name];
      const namespace = this.mNamespaces[prefix];
      return holder?.extensions?.find((entry) => entry.name === name && entry.namespace === namespace)?.value;
    },
  },
);

async function load(metadata: ODataMetadata, url: string): Promise<{ document: ServiceMetadata; text: string }> {
  const { body: text = "" } = await loadDocument(url, metadata._oSettings);
  const { document, namespaces } = readMetadata(text);
  metadata.mNamespaces = { ...namespaces, ...metadata.mNamespaces };
  return { document, text };
}

/** By its plain or its qualified name. */
function findType(metadata: ODataMetadata, name: string): EntityType | undefined {
  const types = metadata.oMetadata?.dataServices.schema.flatMap((schema) => schema.entityType ?? []);
  return types?.find((type) => type.name === name || type.entityType === name);
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.ODataMetadata": ODataMetadata;
  }
}

export default ODataMetadata;
