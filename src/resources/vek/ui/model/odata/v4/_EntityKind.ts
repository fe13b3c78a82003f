import type { Value, Values } from "../../types";
import ownership, { type OwnerLink } from "../ownership";
import ODataHelper from "./_ODataHelper";
import Helper from "./lib/_Helper";

const ENTITIES = ["EntitySet", "NavigationProperty", "Singleton"];

/** What leads to an entity, and its key. */
const WAY = /^(.*?)(\([^/]*)?$/;

/** Of a key that names its parts: a name and its literal. */
const PART = /([^(,=']+)=((?:'[^']*'|[^,')])+)/g;

/** What the metadata say of those at a place of the service's model: entities, such as an order's items, or parts of them. */
export default class EntityKind {
  private readonly members = new Map<string, EntityKind | undefined>();
  private links?: OwnerLink[];

  /**
   * @param described What stands at the place: an entity set or a property.
   * @param set The last entity set on the way, and `since` the way from there: the set itself doesn't have these entities.
   */
  constructor(
    private readonly scope: Values,
    private readonly described: Values,
    private readonly set = "",
    private readonly since = "",
  ) {}

  get isEntity(): boolean {
    return ENTITIES.includes(this.described.$kind);
  }

  get isList(): boolean {
    return this.described.$isCollection || this.described.$kind === "EntitySet";
  }

  /** Whether only other entities have these. */
  get isWithin(): boolean {
    return !!this.since;
  }

  get type(): Values {
    return this.scope[this.described.$Type];
  }

  private get container(): Values {
    return this.scope[this.scope.$EntityContainer];
  }

  /** Nothing where the name stands for a plain value. */
  follow(name: string): EntityKind | undefined {
    if (!this.members.has(name)) this.members.set(name, this.find(name));
    return this.members.get(name);
  }

  private find(name: string): EntityKind | undefined {
    const { container, scope, set } = this;
    const described: Values = this.type[name] ?? {};
    if (!scope[described.$Type]) return undefined;
    const way = Helper.buildPath(this.since, name);
    const target = set ? container[set].$NavigationPropertyBinding?.[way] : name;
    return container[target] ? new EntityKind(scope, described, target) : new EntityKind(scope, described, set, way);
  }

  /** @param path Such as "Address/City". @returns Such as "Edm.String". */
  typeOf(path: string): string | undefined {
    const [name, ...rest] = path.split("/");
    return rest.length ? this.follow(name)?.typeOf(rest.join("/")) : this.type[name]?.$Type;
  }

  /** Where the unit or the currency of an amount stands. */
  unitOf(path: string): string | undefined {
    const { described, scope } = this;
    const terms: Values = scope.$Annotations[`${described.$Type}/${path}`] ?? {};
    return (terms["@Org.OData.Measures.V1.ISOCurrency"] ?? terms["@Org.OData.Measures.V1.Unit"])?.$Path;
  }

  /** The plain values of such an entity, and whether the service works them out. */
  describe(entity: Values): { path: string; value: Value; type: string; isComputed: boolean }[] {
    const { described, scope, type } = this;
    return Object.entries<Value>(entity).flatMap(([path, value]) => {
      if (type[path]?.$kind !== "Property") return [];
      const isComputed = !!scope.$Annotations[`${described.$Type}/${path}`]?.["@Org.OData.Core.V1.Computed"];
      return { path, value, type: type[path].$Type, isComputed };
    });
  }

  /**
   * By its set, if that has it, or else by the way on which it was reached. Nothing where a part of the key is unknown.
   * @param entity Its data, if they are there. They tell its key in one way, though it can be asked for by several.
   * @param way Such as "Orders('1')/Customer", or "Customers(ID='1')".
   */
  addressOf(entity: Values | undefined, way: string): string | undefined {
    const [, place, given] = WAY.exec(way) as string[];
    const isOnly = !this.isWithin && this.container[this.set].$kind === "Singleton";
    const key = isOnly ? "" : ((entity && this.keyOf(entity)) ?? (given && this.keyIn(given)));
    if (key !== undefined && !this.isWithin) return encodeURIComponent(this.set) + key;
    if (this.isList) return key ? place + key : entity && given && way;
    return entity || this.isWithin ? way : undefined;
  }

  private keyOf(entity: Values): string | undefined {
    const isKnown = this.type.$Key?.every((name: string) => entity[name] !== undefined);
    return isKnown ? ODataHelper.getKeyPredicate(this.type, entity, this.scope) : undefined;
  }

  /** As the data tell it. Nothing where the way names other values than those of the key. */
  private keyIn(given: string): string | undefined {
    const parts = new Map([...given.matchAll(PART)].map(([, name, literal]) => [name, literal]));
    if (!parts.size) return given;
    const names: string[] = this.type.$Key ?? [];
    const literals = names.map((name) => parts.get(encodeURIComponent(name)));
    return literals.includes(undefined) ? undefined : ODataHelper.writeKey(names, literals);
  }

  /** Which entities these belong to, as far as that can be told without doubt. */
  get ownerLinks(): OwnerLink[] {
    this.links ??= this.since ? [] : Object.keys(this.type).flatMap((name) => this.ownerLinkOf(name) ?? []);
    return this.links;
  }

  private ownerLinkOf(name: string): OwnerLink | undefined {
    const { set, type } = this;
    const { $isCollection: isList, $ReferentialConstraint: keys }: Values = type[name];
    const owner = keys && !isList ? this.follow(name) : undefined;
    if (!owner || owner.since || owner.set === set) return undefined;
    const { $Key: ownerKey, ...members } = owner.type;
    const names = Object.entries<string>(keys).filter(([, key]) => ownerKey?.includes(key));
    const back = Object.keys(members).filter((link) => members[link].$isCollection && owner.follow(link)?.set === set);
    const isDeletedAlong = back.some((link) => members[link].$OnDelete === "Cascade");
    const isSure = isDeletedAlong || (back.length > 0 && ownership.isWithin(names, type.$Key));
    return isSure && names.length === ownerKey?.length ? { set: owner.set, names } : undefined;
  }
}
