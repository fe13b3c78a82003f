import script from "vek.util.script";
import type { Value, Values } from "../../../types";
import edmValues from "../../client/edmValues";
import isSameValue from "../../isSameValue";
import type { EntityType, Property } from "../../metadata/schema";
import seenAmong from "../../seenAmong";
import type { Change, Records, Seen } from "../../sync/types";
import UnseenValue from "../../UnseenValue";
import Helper from "./Helper";
import plainMembersOf from "./plainMembersOf";
import type { Entity } from "./records";

const COMPUTED = "Org.OData.Core.V1.Computed";

/** What the heart asks of the store: what the service has told, and what belongs to what. */
export default class ServiceRecords extends Helper implements Records {
  /** Some services name a record's ETag in a header alone, so that those of a list come without. */
  areETagsLate = false;
  /** By key: what has been read by itself, and has none in a header either. */
  readonly withoutETag = new Set<string>();
  /** By edit or deletion: the ETag with which it has to go, if that isn't the present one. */
  readonly eTags = new WeakMap<Change, string | undefined>();

  recordOf(key: string): Entity | undefined {
    return this.store.get(key);
  }

  /** Applications may set what they have never read. Users can't. */
  isKnown(key: string, path: string): boolean {
    const edit = this.heart.editAt(key, path);
    return !edit?.isBlind || this.valueAt(key, path) !== undefined;
  }

  namesIn(key: string): string[] {
    return Object.keys(plainMembersOf(this.store.get(key) ?? {}));
  }

  valueAt(key: string, path: string): Value {
    return path.split("/").reduce((from: Value, step) => from?.[step], this.store.get(key));
  }

  eTagOf(key: string): string | undefined {
    return this.store.get(key)?.__metadata?.etag;
  }

  hasETagOf(change: Change): boolean {
    return !!this.eTags.get(change);
  }

  put(key: string, values: Values, eTag?: string): void {
    const { entities } = this.store;
    entities[key] ??= { __metadata: {} };
    const stored = script.deepExtend(entities[key], values);
    if (eTag) stored.__metadata = { ...stored.__metadata, etag: eTag };
  }

  ownersOf(key: string): readonly string[] {
    return this.store.owners.of(key);
  }

  partsOf(key: string): readonly string[] {
    const listKeys = () => Object.keys(this.store.entities).filter((one) => !this.store.creationOf(one));
    return this.store.owners.partsOf(key, listKeys);
  }

  countParts(key: string): number {
    return this.helpers.listsBelow.count(key);
  }

  remove(key: string, isOwn: boolean): void {
    if (this.store.get(key)) this.helpers.outcomes.removed(key, isOwn);
  }

  rename(key: string, to: string): void {
    const { created: _, ...__metadata } = this.store.get(key)?.__metadata ?? {};
    this.store.entities[to] ??= { ...this.store.get(key), __metadata };
  }

  mustRead(key: string): boolean {
    return this.areETagsLate && !this.eTagOf(key) && !this.withoutETag.has(key);
  }

  seenIn(key: string): Seen[] {
    const type = this.store.typeOf(key);
    const members = Object.entries(plainMembersOf(this.store.get(key) ?? {})).map(([path, value]) => {
      const property = this.model.oMetadata._getPropertyMetadata(type, path);
      return { path, value, type: property?.type, isComputed: this.isComputed(type, property) };
    });
    return seenAmong(members, key, (path) =>
      [...this.model._oBindings.readersOfAll([key])].some((one) => one._getResolvedPath() === `/${key}/${path}`),
    );
  }

  /** The meta model would join all that is said of the service first, and could not tell at once. */
  private isComputed(type?: EntityType, { name, extensions }: Partial<Property> = {}): boolean {
    if (extensions?.some((one) => one.name === "updatable" && one.value === "false")) return true;
    const { oMetadata: metadata, oAnnotations: annotations } = this.model;
    for (let owner = type; owner; owner = metadata._getEntityTypeByName(owner.baseType)) {
      const terms = annotations.getData().propertyAnnotations?.[owner.entityType]?.[name ?? ""];
      const { [COMPUTED]: computed } = terms ?? {};
      if (computed) return computed.Bool !== "false";
    }
    return false;
  }

  /** The lists of what is known to belong to the record, as `$expand` names them. */
  listsBelow(key: string): string[] {
    const types = new Set(this.partsOf(key).map((one) => this.store.typeOf(one)));
    const listsOf = (type: EntityType | undefined, path: string): string[] => {
      types.delete(type);
      return this.model.oMetadata._getNavigationPropertyNames(type).flatMap((name) => {
        const target = this.model.oMetadata._getEntityTypeByNavProperty(type as EntityType, name);
        return types.has(target) ? [path + name, ...listsOf(target, `${path}${name}/`)] : [];
      });
    };
    return listsOf(this.store.typeOf(key), "");
  }

  isSame(one: Value, other: Value, key: string, path: string): boolean {
    if (one === other) return true;
    if (!script.isPlainObject(one) || !script.isPlainObject(other) || edmValues.isTime(one))
      return isSameValue(this.typeAt(key, path), one, other);
    const names = new Set([one, other].flatMap((each) => Object.keys(each)));
    return [...names].every((name) => this.isSame(one[name], other[name], key, `${path}/${name}`));
  }

  unitOf(key: string, path: string): string | undefined {
    return this.model.getProperty(`/${key}/${path}/#@vek:unit`);
  }

  isBlank(value: Value, key: string, path: string): boolean {
    return UnseenValue.isBlank(value, this.typeAt(key, path));
  }

  private typeAt(key: string, path: string): string | undefined {
    return this.model.oMetadata._getPropertyMetadata(this.store.typeOf(key), path)?.type;
  }

  find = UnseenValue.beneath;
}
