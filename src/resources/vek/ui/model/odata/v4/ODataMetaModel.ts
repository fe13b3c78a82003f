import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import BindingMode from "../../BindingMode";
import type BaseContext from "../../Context";
import MetaModel from "../../MetaModel";
import type SimpleType from "../../SimpleType";
import type { MaybeContext, Value, Values } from "../../types";
import createType from "./_createType";
import EntityKind from "./_EntityKind";
import MetaPathWalker from "./_MetaPathWalker";
import ODataHelper from "./_ODataHelper";
import type Context from "./Context";
import entities from "./lib/_entities";
import Helper, { type ODataError } from "./lib/_Helper";
import inheritance from "./lib/_inheritance";
import type MetadataRequestor from "./lib/_MetadataRequestor";
import SyncPromise from "./lib/_SyncPromise";

interface ODataMetaModel extends Declared<typeof ODataMetaModel> {
  oRequestor: MetadataRequestor;
  sUrl: string;
  aAnnotationUris?: string[];
  oMetadataPromise?: SyncPromise<Values>;
  /** Of the entity container, from which those of all data paths are reached. */
  _oKind?: EntityKind;
  /** Told when the documents are there, or could not be read. */
  _onRead?: (error?: ODataError) => void;
}

const TYPE = "$pelto.type";

/**
 * The metadata and annotations of an OData V4 service. Paths walk them like a file tree: /EMPLOYEES is an entity set,
 * /EMPLOYEES/ its type, /EMPLOYEES/Name a property, /EMPLOYEES/Name@some.Term an annotation, /some.Type a type.
 */
const ODataMetaModel = defineClass("vek.ui.model.odata.v4.ODataMetaModel").extends(
  MetaModel,
  {},
  {
    constructor: function (
      this: ODataMetaModel,
      requestor: MetadataRequestor,
      url: string,
      annotationUris?: string | string[],
    ) {
      MetaModel.call(this);
      this.oRequestor = requestor;
      this.sUrl = url;
      this.aAnnotationUris = annotationUris ? [annotationUris].flat() : undefined;
      this.sDefaultBindingMode = BindingMode.OneWay;
    },

    /** Whether the documents could not be read. */
    _hasFailed(): boolean {
      return !!this.oMetadataPromise?.isRejected();
    },

    /** Asks for documents again that could not be read. */
    _retry(): void {
      if (!this._hasFailed()) return;
      this.oMetadataPromise = undefined;
      this.fetchEntityContainer();
    },

    /** All documents merged into one map by qualified name. They are read once. */
    fetchEntityContainer(): SyncPromise<Values> {
      if (!this.oMetadataPromise) {
        const metadata = this.oRequestor.read(this.sUrl);
        const annotations = (this.aAnnotationUris ?? []).map((url) => this.oRequestor.read(url, true));
        const merged = Promise.all([metadata, ...annotations]).then((documents) => this._mergeMetadata(documents));
        this.oMetadataPromise = SyncPromise.resolve(merged);
        this.oMetadataPromise.then(
          () => {
            this.checkUpdate();
            this._onRead?.();
          },
          (error) => this._onRead?.(error),
        );
      }
      return this.oMetadataPromise;
    },

    _mergeMetadata([scope, ...annotationDocuments]: Values[]): Values {
      scope.$Annotations ??= {};
      for (const element of Object.values(scope)) moveAnnotations(element, scope);
      annotationDocuments.forEach((document, i) => {
        for (const [name, element] of Object.entries(document)) {
          if (!element?.$kind && !Array.isArray(element)) continue;
          if (name in scope) {
            throw new Error(
              `Overwriting '${name}' with the value defined in '${this.aAnnotationUris?.[i]}' is not supported`,
            );
          }
          scope[name] = element;
          moveAnnotations(element, scope);
        }
      });
      inheritance.complete(scope);
      return scope;
    },

    /** A final "/" means something here, and a term follows its target without a "/". */
    resolve(path: string | undefined, context?: MaybeContext): string | undefined {
      if (path?.[0] === "/") return path;
      if (!context || !path) return context?.getPath();
      const base = context.getPath();
      return base + (path[0] === "@" || base.endsWith("/") ? "" : "/") + path;
    },

    /** The context of the metadata that describes a data path. */
    getMetaContext(dataPath: string): BaseContext {
      return this.getContext(ODataHelper.toMetaPath(dataPath));
    },

    /** What is at an absolute data path. Nothing where that is a plain value, or as long as nobody can tell. */
    _kindAt(dataPath: string): EntityKind | undefined {
      if (!this.oMetadataPromise?.isFulfilled()) return undefined;
      const scope: Values = this.oMetadataPromise.getResult();
      this._oKind ??= new EntityKind(scope, { $Type: scope.$EntityContainer });
      const steps = decodeURIComponent(ODataHelper.toMetaPath(dataPath)).split("/").slice(1);
      return steps.reduce((kind: EntityKind | undefined, step) => kind?.follow(step), this._oKind);
    },

    fetchObject(path: string | undefined, context?: MaybeContext): SyncPromise {
      const resolved = this.resolve(path, context);
      if (resolved) return this.fetchEntityContainer().then((scope) => new MetaPathWalker(scope, resolved).find());
      log.error("Invalid relative path w/o context", path, "vek.ui.model.odata.v4.ODataMetaModel");
      return SyncPromise.resolve(null);
    },

    getObject: SyncPromise.createGetMethod("fetchObject"),
    getProperty: SyncPromise.createGetMethod("fetchObject"),
    requestObject: SyncPromise.createRequestMethod("fetchObject"),

    /** What lists show: the children of an element or, for a path that ends with "@", its annotations. */
    _getObject(path: string, context?: MaybeContext): Value {
      const found: Value = this.resolve(path, context) && this.getObject(path, context);
      if (!Helper.isObject(found) || Array.isArray(found)) return found;
      const technical = path.endsWith("@") ? /^\$|.@/ : /^\$|@/;
      return Object.fromEntries(Object.entries(found).filter(([name]) => !technical.test(name)));
    },

    /** The type that formats and checks the property at a data path; one object for each property. */
    fetchPeltoType(dataPath: string): SyncPromise<SimpleType> {
      return this.fetchEntityContainer().then(() => {
        const { property, metaContext, scope } = this._findProperty(dataPath);
        if (!property) throw new Error(`No metadata for path '${dataPath}'`);
        property[TYPE] ??= createType(property, scope, dataPath, (term) => this.getObject(term, metaContext));
        return property[TYPE];
      });
    },

    /** Once the metadata are there. Only some of the entities may have the property: `heir` is the name of their type then. */
    _findProperty(dataPath: string): { property?: Values; metaContext: BaseContext; scope: Values; heir?: string } {
      const scope: Values = this.oMetadataPromise?.getResult();
      const metaContext = this.getMetaContext(dataPath);
      const property = this.getObject(metaContext.getPath());
      const [, owner, name] = /^(.*)\/(.*)$/.exec(metaContext.getPath()) as string[];
      const heir = property ? undefined : inheritance.findHeirWith(scope, this.getObject(`${owner}/@vekui.name`), name);
      if (!heir) return { property, metaContext, scope };
      return { property: scope[heir][name], metaContext: this.getContext(`/${heir}/${name}`), scope, heir };
    },

    /** As the service is to read a property's path; unless the metadata have been read, as it is. */
    _pathInQuery(listPath = "", path = ""): string {
      if (!this.oMetadataPromise?.isFulfilled()) return path;
      return inheritance.pathOf(path, this._findProperty(`${listPath}/${path}`).heir);
    },

    requestPeltoType: SyncPromise.createRequestMethod("fetchPeltoType"),

    /** The entity is only read where nothing else tells its address. */
    fetchCanonicalPath(context: Context): SyncPromise<string> {
      const path = context.getPath();
      const readAddress = () =>
        context.fetchValue().then((entity) => entities.addressOf(entity) ?? refuse(path, this._kindAt(path), entity));
      const address = this.fetchEntityContainer().then(() => context._getAddress() ?? readAddress());
      return address.then((found) => `/${found}`);
    },

    toString(): string {
      return `vek.ui.model.odata.v4.ODataMetaModel: ${this.sUrl}`;
    },
  },
);

/** Says why nobody can tell the address of what is at the path. */
function refuse(path: string, kind: EntityKind | undefined, entity: Value): never {
  let reason = `Not a navigation property: ${path.replace(/^.*\//, "")}`;
  try {
    if (kind?.isEntity) reason = `No address: ${ODataHelper.getKeyPredicate(kind.type, entity)}`;
  } catch (error) {
    reason = (error as Error).message;
  }
  log.error(reason, path, "vek.ui.model.odata.v4.ODataMetaModel");
  throw new Error(`${path}: ${reason}`);
}

/** Moves a schema's annotations to the top level; the later of two values for a term wins. */
function moveAnnotations(element: Value, scope: Values): void {
  if (element?.$kind !== "Schema") return;
  for (const [target, annotations] of Object.entries<Values>(element.$Annotations ?? {})) {
    scope.$Annotations[target] = { ...scope.$Annotations[target], ...annotations };
  }
  delete element.$Annotations;
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v4.ODataMetaModel": ODataMetaModel;
  }
}

export default ODataMetaModel;
