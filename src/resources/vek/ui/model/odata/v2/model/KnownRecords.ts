import type { Values } from "../../../types";
import isWorkedOut from "../../isWorkedOut";
import type { EntityType } from "../../metadata/schema";
import type ODataModel from "../ODataModel";
import EntityStore from "./EntityStore";
import hasValue from "./hasValue";
import isLink from "./isLink";
import type { Entity } from "./records";

/**
 * Whether a record, with all that belongs to it, is still what its user knows, but for what the service has worked out. An order's
 * total alone wouldn't tell whose change of an item it follows from.
 */
export default class KnownRecords {
  constructor(
    private readonly model: ODataModel,
    private readonly store: EntityStore,
  ) {}

  /** The lists of what is known to belong to the record, as `$expand` names them. */
  listsBelow(key: string): string[] {
    const types = new Set(this.below(key).map((one) => this.typeOf(one)));
    const listsOf = (type: EntityType | undefined, path: string): string[] => {
      types.delete(type);
      return this.model.oMetadata._getNavigationPropertyNames(type).flatMap((name) => {
        const target = this.model.oMetadata._getEntityTypeByNavProperty(type as EntityType, name);
        return types.has(target) ? [path + name, ...listsOf(target, `${path}${name}/`)] : [];
      });
    };
    return listsOf(this.typeOf(key), "");
  }

  /** @param fresh As the service has it, with those lists. */
  isKnown(key: string, fresh: Entity): boolean {
    const found = new Set<string>();
    return this.isAsShown(fresh, found) && this.below(key).every((one) => found.has(one));
  }

  private isAsShown(fresh: Entity, found: Set<string>): boolean {
    const key = this.store.spell(EntityStore.keyOf(fresh) ?? "");
    const known = this.store.get(key);
    found.add(key);
    const isSame = (name: string): boolean => {
      const value = fresh[name];
      if (Array.isArray(value?.results)) return value.results.every((one: Entity) => this.isAsShown(one, found));
      if (name === "__metadata" || isLink(value) || !known || !(name in known) || isLink(known[name])) return true;
      return hasValue(this.model.oMetadata, fresh, name, known[name]) || this.isWorkedOut(key, name);
    };
    return !!known && Object.keys(fresh).every(isSame);
  }

  private isWorkedOut(key: string, name: string): boolean {
    const type = this.model.getMetaModel().getODataEntityType(this.typeOf(key)?.entityType ?? "");
    const property: Values | undefined = type?.property.find((one: Values) => one.name === name);
    const computed = property?.["Org.OData.Core.V1.Computed"];
    const isClosed = property?.["vek:updatable"] === "false" || (!!computed && computed.Bool !== "false");
    const isShown = () =>
      [...this.model._oBindings.readersOfAll([key])].some(
        (binding) => binding._getResolvedPath() === `/${key}/${name}`,
      );
    return isWorkedOut(property?.type, isClosed, isShown);
  }

  private below(key: string): string[] {
    return Object.keys(this.store.entities).filter((one) => this.store.owners.of(one).includes(key));
  }

  private typeOf(key: string): EntityType | undefined {
    return this.model.oMetadata._getEntityTypeByPath(`/${key}`);
  }
}
