import defineClass, { type Declared } from "vek/ui/base/defineClass";
import script from "vek.util.script";
import BindingMode from "../BindingMode";
import type Context from "../Context";
import MetaModel from "../MetaModel";
import type { MaybeContext, Value, Values } from "../types";
import type { Annotations } from "./AnnotationParser";
import SchemaIndex from "./metadata/SchemaIndex";
import type { AssociationEnd, ComplexType, EntityType, Named, ServiceMetadata } from "./metadata/schema";
import type ODataMetadata from "./ODataMetadata";
import type ODataAnnotations from "./v2/ODataAnnotations";

interface Settings {
  annotationsLoadedPromise?: Promise<unknown>;
  addAnnotationUrl?: (urls: string | string[]) => Promise<unknown>;
}

interface ODataMetaModel extends Declared<typeof ODataMetaModel> {
  _pLoaded: Promise<void>;
  /** Waits through failed attempts to load the metadata, as for one without a connection. */
  _pArrived: Promise<void>;
  _oIndex: SchemaIndex;
  /** Where each record stands in the model. */
  _oPaths: WeakMap<object, string>;
}

/** A step that picks from a list by a member: `[${name}==='Product']`. */
const QUERY = /^\[\s*\$\{([^}]+)\}\s*===?\s*(['"])(.*)\2\s*\]$/;

/**
 * A service's metadata with its annotations, to be read and bound like JSON. Each record carries its annotations by
 * their term, and foreign attributes by their prefixed name, such as "vek:label". The `getOData…` lookups give a record
 * or, when asked, its path.
 */
const ODataMetaModel = defineClass("vek.ui.model.odata.ODataMetaModel").extends(
  MetaModel,
  {},
  {
    constructor: function (
      this: ODataMetaModel,
      metadata: ODataMetadata,
      annotations?: ODataAnnotations,
      settings: Settings = {},
    ) {
      MetaModel.call(this);
      this.sDefaultBindingMode = BindingMode.OneTime;
      this._oIndex = SchemaIndex.of();
      this._oPaths = new WeakMap();
      const build = () => takeData(this, metadata, annotations?.getData() ?? {});
      const annotated = settings.annotationsLoadedPromise ?? annotations?.loaded();
      const follow = () => {
        annotations?.attachSomeLoaded(build);
      };
      this._pLoaded = Promise.all([metadata.isLoaded() || metadata.pAttempt, annotated]).then(build);
      // What could not be loaded may still come.
      this._pLoaded.then(follow, follow);
      this._pArrived = this._pLoaded.catch(async () => {
        await metadata.loaded();
        // What else was missing can probably be had now.
        annotations?._askAgain();
        await annotations?._pMerged;
        build();
      });
      const renew = () => {
        this._pLoaded = this._pArrived;
      };
      this._pArrived.then(renew);
    },

    /** Rejected while the metadata could not be loaded. */
    loaded(): Promise<void> {
      return this._pLoaded;
    },

    getProperty(path: string, context?: MaybeContext): Value {
      return this._getObject(path, context);
    },

    _getObject(path: string, context?: MaybeContext): Value {
      const resolved = this.resolve(path, context);
      if (!resolved) return undefined;
      return (resolved.match(/\[[^\]]*\]|[^/]+/g) ?? []).reduce((node: Value, step: string) => {
        const [, member, , wanted] = QUERY.exec(step) ?? [];
        return member ? node?.find?.((entry: Values) => entry[member] === wanted) : node?.[step];
      }, this.oData);
    },

    isList(path: string, context?: MaybeContext): boolean {
      return Array.isArray(this._getObject(path, context));
    },

    /** The context of the property, or else of the entity type, at which a data path ends. */
    getMetaContext(dataPath?: string): Context | null {
      const index = this._oIndex;
      const [set = "", ...steps] = SchemaIndex.namesIn(dataPath ?? "");
      const record = index.property(index.entityTypeAt(set), steps.join("/")) ?? index.entityTypeAt(dataPath ?? "");
      return record ? this.getContext(answer(this, record, true)) : null;
    },

    getODataEntityContainer(asPath?: boolean): Value {
      return answer(this, this._oIndex.containers[0], asPath);
    },

    getODataEntitySet(name: string, asPath?: boolean): Value {
      return answer(this, this._oIndex.entitySet(name ?? ""), asPath);
    },

    getODataEntityType(qualifiedName: string, asPath?: boolean): Value {
      return answer(this, this._oIndex.find("entityType", qualifiedName), asPath);
    },

    getODataProperty(type: ComplexType, path: string | string[], asPath?: boolean): Value {
      return answer(this, this._oIndex.property(type, [path].flat().join("/")), asPath);
    },

    getODataFunctionImport(name: string, asPath?: boolean): Value {
      return answer(this, this._oIndex.functionImports(name ?? "")[0], asPath);
    },

    getODataAssociationEnd(type: EntityType, navigationName: string): AssociationEnd | null {
      return this._oIndex.associationEnd(type, navigationName) ?? null;
    },

    getODataAssociationSetEnd(type: EntityType, navigationName: string): { role: string; entitySet: string } | null {
      const navigation = type?.navigationProperty?.find(({ name }) => name === navigationName);
      const set = this._oIndex.containers
        .flatMap((container) => container.associationSet ?? [])
        .find(({ association }) => association === navigation?.relationship);
      return set?.end.find(({ role }) => role === navigation?.toRole) ?? null;
    },
  },
);

function answer(model: ODataMetaModel, record: object | undefined, asPath?: boolean): Value {
  return asPath ? record && model._oPaths.get(record) : (record ?? null);
}

function takeData(model: ODataMetaModel, metadata: ODataMetadata, annotations: Annotations): void {
  const document = script.deepCopy(metadata.getServiceMetadata()) as ServiceMetadata;
  const prefixes = new Map(Object.entries(metadata.mNamespaces).map(([prefix, namespace]) => [namespace, prefix]));
  model._oPaths = new WeakMap();

  const visit = (node: Values, path: string) => {
    model._oPaths.set(node, path);
    for (const name in node) if (typeof node[name] === "object") visit(node[name], `${path}/${name}`);
    for (const { name, namespace, value } of node.extensions ?? []) node[`${prefixes.get(namespace)}:${name}`] = value;
  };
  visit(document, "");

  const annotate = (records: Named[] | undefined, termsOf: (name: string) => Values | undefined) => {
    for (const record of records ?? []) Object.assign(record, script.deepCopy(termsOf(record.name)));
  };
  const index = SchemaIndex.of(document);
  /** What is said of a base type's members holds for those that derive from it, unless they say otherwise. */
  const annotationsOf = (owner: ComplexType, name: string): Values => {
    const base = index.structure(owner.baseType);
    const members = { ...(base && base !== owner && annotationsOf(base, `${base.namespace}.${base.name}`)) };
    const own: Values = annotations.propertyAnnotations?.[name] ?? {};
    for (const member in own) members[member] = { ...members[member], ...own[member] };
    return members;
  };
  for (const schema of document.dataServices.schema) {
    const { namespace, entityType = [], complexType = [], entityContainer = [] } = schema;
    Object.assign(schema, annotations[namespace], { $path: model._oPaths.get(schema) });
    for (const owner of [...entityType, ...complexType, ...entityContainer]) {
      const name = `${namespace}.${owner.name}`;
      const members = { ...annotationsOf(owner as ComplexType, name), ...annotations.EntityContainer?.[name] };
      annotate([owner], () => ({ ...annotations[name], $path: model._oPaths.get(owner) }));
      for (const list of ["property", "navigationProperty", "entitySet", "functionImport"]) {
        annotate(owner[list], (member) => members[member]);
      }
      for (const operation of owner.functionImport ?? []) {
        annotate(operation.parameter, (parameter) => members[`${operation.name}/${parameter}`]);
      }
    }
  }
  model.oData = document;
  model._oIndex = index;
  model.checkUpdate();
}

declare global {
  interface VekTypes {
    "vek.ui.model.odata.ODataMetaModel": ODataMetaModel;
  }
}

export default ODataMetaModel;
