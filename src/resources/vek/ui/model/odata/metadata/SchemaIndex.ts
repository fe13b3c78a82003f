/*
 * Indexes a service's schemas so that types, sets, function imports and associations can be found
 * by name or by data path. Adding schemas changes their records in place: all objects are entered
 * first, then derived types receive inherited members, since a base may stand in a later schema.
 * Lookups by path start at a set or function import and follow navigation properties through the
 * associations. Property types and owner links are worked out on first request and kept until
 * schemas are added.
 */
import keyOf from "../client/keyOf";
import ownership, { type OwnerLink } from "../ownership";
import type {
  Association,
  AssociationEnd,
  ComplexType,
  EntityContainer,
  EntitySet,
  EntityType,
  FunctionImport,
  Named,
  Property,
  Schema,
  ServiceMetadata,
} from "./schema";

export type Kind = "entityType" | "complexType" | "association" | "entityContainer";

const KINDS: Kind[] = ["entityType", "complexType", "association", "entityContainer"];
const indexes = new WeakMap<ServiceMetadata, SchemaIndex>();

const named = <T extends Named>(list: T[] | undefined, name: string) => list?.find((entry) => entry.name === name);

/** Finds things in a metadata document by their names. Indexing gives types their qualified name and their heritage. */
export default class SchemaIndex {
  /** The default container comes first. */
  readonly containers: EntityContainer[] = [];
  /**
   * The key joins kind and qualified name, such as "entityType NS.Product", so that equal names of
   * different kinds don't collide.
   */
  private readonly objects = new Map<string, Named>();
  private readonly propertyTypes = new Map<string | undefined, Map<string, string> | undefined>();
  private readonly ownerLinks = new Map<string, OwnerLink[]>();

  static of(document?: ServiceMetadata): SchemaIndex {
    if (!document) return new SchemaIndex([]);
    // The index is built once for each document object; schemas put into the document later are
    // found only after `add`.
    if (!indexes.has(document)) indexes.set(document, new SchemaIndex(document.dataServices.schema));
    return indexes.get(document) as SchemaIndex;
  }

  constructor(schemas: Schema[]) {
    this.add(schemas);
  }

  add(schemas: Schema[]): void {
    // Both caches may hold answers that the new schemas change, such as undefined for a type
    // unknown until now.
    this.propertyTypes.clear();
    this.ownerLinks.clear();
    for (const { namespace, ...schema } of schemas) {
      for (const kind of KINDS) {
        for (const object of schema[kind] ?? []) {
          const name = `${namespace}.${object.name}`;
          Object.assign(object, { namespace }, kind === "entityType" && { entityType: name });
          // Of two objects with the same kind and name the first stays; the later one gets its
          // namespace but can't be found here.
          if (!this.find(kind, name)) this.objects.set(`${kind} ${name}`, object);
        }
      }
      this.containers.push(...(schema.entityContainer ?? []));
    }
    // Attributes are texts, so only "true" counts as 1. The sort is stable and keeps the other
    // containers in their order.
    const isDefault = (container: EntityContainer) => Number(container.isDefaultEntityContainer === "true");
    this.containers.sort((a, b) => isDefault(b) - isDefault(a));
    for (const { entityType = [], complexType = [] } of schemas) {
      for (const type of [...entityType, ...complexType]) this.inherit(type);
    }
  }

  find<T extends Named = Named>(kind: Kind, qualifiedName?: string): T | undefined {
    return this.objects.get(`${kind} ${qualifiedName}`) as T | undefined;
  }

  /** An entity type or a complex type. */
  structure(qualifiedName?: string): ComplexType | undefined {
    return this.find("entityType", qualifiedName) ?? this.find("complexType", qualifiedName);
  }

  /** The type of each property of a structure, by the property's name. */
  propertyTypesOf(qualifiedName?: string): Map<string, string> | undefined {
    if (!this.propertyTypes.has(qualifiedName)) {
      const properties = this.structure(qualifiedName)?.property;
      this.propertyTypes.set(qualifiedName, properties && new Map(properties.map(({ name, type }) => [name, type])));
    }
    return this.propertyTypes.get(qualifiedName);
  }

  /** Not all services name an entity's type, or spell it as their metadata does; its key still tells its set. */
  propertyTypesOfEntity(typeName?: string, uri?: string): Map<string, string> | undefined {
    const types = this.propertyTypesOf(typeName);
    return types || !uri ? types : this.propertyTypesOf(this.entityTypeAt(keyOf(uri))?.entityType);
  }

  entitySets(): EntitySet[] {
    return this.containers.flatMap((container) => container.entitySet ?? []);
  }

  entitySet(name: string): EntitySet | undefined {
    return named(this.entitySets(), name.slice(name.lastIndexOf(".") + 1));
  }

  /** The name may follow that of its container, after "/" or ".". */
  functionImports(path: string): FunctionImport[] {
    // The greedy group takes all up to the last separator: "/NS.Container/Approve" gives the owner
    // "NS.Container" and the name "Approve". For "Approve" alone the owner is undefined, and all
    // containers are searched.
    const [, owner, name] = /^\/?(?:(.*)[./])?(.*)$/s.exec(path) as string[];
    return this.containers
      .filter((container) => !owner || [container.name, `${container.namespace}.${container.name}`].includes(owner))
      .flatMap((container) => named(container.functionImport, name) ?? []);
  }

  /** The end of the association to which a navigation property leads. */
  associationEnd(type: ComplexType | undefined, name: string): AssociationEnd | undefined {
    const navigation = named((type as EntityType | undefined)?.navigationProperty, name);
    const ends: AssociationEnd[] | undefined = this.find("association", navigation?.relationship)?.end;
    return ends?.find(({ role }) => role === navigation?.toRole);
  }

  /** Which records those of an entity set belong to, as far as that can be told without doubt. */
  ownerLinksOf(set: string): OwnerLink[] {
    const known = this.ownerLinks.get(set);
    if (known) return known;
    const links = this.containers
      .flatMap(({ associationSet = [] }) => associationSet)
      .flatMap(({ association, end = [] }) => {
        const { referentialConstraint: constraint, end: ends = [] } =
          this.find<Association>("association", association) ?? {};
        if (!constraint) return [];
        const { principal, dependent } = constraint;
        const setAt = ({ role }: { role: string }) => end.find((one) => one.role === role)?.entitySet;
        const owner = setAt(principal);
        // An association within one set, such as parent and child in a tree, gives no owner, nor
        // does one whose dependent end lies in another set.
        if (!owner || owner === set || setAt(dependent) !== set) return [];
        const names = (principal.propertyRef ?? []).map(({ name }, i): [string, string] => [
          dependent.propertyRef?.[i]?.name,
          name,
        ]);
        const isDeletedAlong = ends.find(({ role }) => role === principal.role)?.onDelete?.action === "Cascade";
        const ownerType = this.entityTypeAt(owner);
        const isReached = ownerType?.navigationProperty?.some(
          ({ relationship, toRole }) => relationship === association && toRole === dependent.role,
        );
        const key = this.entityTypeAt(set)?.key?.propertyRef.map(({ name }) => name);
        // Without a cascading delete, the owner must lead to these records, and the properties
        // that name it must be a proper part of their own key: items with the key OrderId, ItemNo
        // belong to the order that OrderId names. The link must also cover the owner's whole key,
        // or its address could not be built.
        const isSure = isDeletedAlong || (isReached && ownership.isWithin(names, key));
        return isSure && names.length === ownerType?.key?.propertyRef.length ? { set: owner, names } : [];
      });
    this.ownerLinks.set(set, links);
    return links;
  }

  /** The path may lead through navigation properties and complex values. */
  property(type: ComplexType | undefined, path: string): Property | undefined {
    let owner = type;
    let property: Property | undefined;
    for (const name of path.split("/").filter(Boolean)) {
      property = named(owner?.property, name);
      // A complex property leads on to its type, a navigation property to the type at the
      // association's far end. The latter isn't among the properties, so a path that ends in one
      // gives undefined.
      owner = this.structure(property?.type ?? this.associationEnd(owner, name)?.type);
    }
    return property;
  }

  /** The type of the last entity on a data path. */
  entityTypeAt(path: string): EntityType | undefined {
    const [first = "", ...rest] = SchemaIndex.namesIn(path);
    // For a function import its entity set counts, or else its return type without
    // "Collection(...)"; any other first step is taken as a set's name.
    const { entitySet = first, returnType } = this.functionImports(first)[0] ?? {};
    const typeName = this.entitySet(entitySet)?.entityType ?? returnType?.replace(/^Collection\((.*)\)$/, "$1");
    let type = this.find<EntityType>("entityType", typeName);
    for (const name of rest) {
      // A property ends the walk, as its value belongs to the entity reached so far:
      // "/Products(1)/Supplier/Name" gives the supplier's type. A step with "$" changes nothing;
      // an unknown one makes the result undefined.
      if (named(type?.property, name)) break;
      if (!name.startsWith("$")) type = this.find("entityType", this.associationEnd(type, name)?.type);
    }
    return type;
  }

  /** The steps of a data path without their keys. */
  static namesIn(path: string): string[] {
    // Quoted key values go before the split at slashes, since they can contain one:
    // "/Products('a/b')/Supplier" gives "Products" and "Supplier".
    return path
      .split("?")[0]
      .replace(/'[^']*'/g, "")
      .split("/")
      .map((step) => step.split("(")[0])
      .filter(Boolean);
  }

  /**
   * Completes the base first, so that what it inherits itself is passed on. `descendants` holds
   * the types on the way here and ends a circle of base types. A type's own members win over
   * inherited ones of the same name, so a second run adds nothing.
   */
  private inherit(type: ComplexType, descendants: ComplexType[] = []): void {
    type.property ??= [];
    const base = this.structure(type.baseType);
    if (!base || descendants.includes(type)) return;
    this.inherit(base, [...descendants, type]);
    if (base.key) type.key ??= base.key;
    for (const list of ["property", "navigationProperty"]) {
      const inherited = base[list]?.filter(({ name }: Named) => !named(type[list], name));
      if (inherited) type[list] = [...inherited, ...(type[list] ?? [])];
    }
  }
}
