import type { EntityType, Named } from "vek/ui/model/odata/metadata/schema";
import nameRecord from "vek/ui/model/odata/v2/model/nameRecord";
import type { Creation, Place } from "vek/ui/model/odata/v2/model/records";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import DraftContext from "./DraftContext";

interface Parent {
  set: string;
  /** The properties that lead there, each with the key that it holds. */
  names: [own: string, key: string][];
}

const known = new WeakMap<ODataModel, Documents>();

/** What belongs together: a draft with its items. Entities without drafts stand for themselves. All go by their keys. */
export default class Documents {
  private readonly facts: DraftContext;

  static of(model: ODataModel): Documents {
    const documents = known.get(model) ?? new Documents(model);
    known.set(model, documents);
    return documents;
  }

  private constructor(private readonly model: ODataModel) {
    this.facts = new DraftContext(model);
  }

  /** The entity at the path. */
  keyAt(path: string): string | undefined {
    const place: Place = {};
    this.model.getEntityByPath(path, undefined, place);
    return place.key ?? (/^\/([^/]+\))/.exec(path) ?? [])[1];
  }

  /** Nothing for an item whose document can't be told, or for what is no entity. */
  rootOf(key: string): string | undefined {
    const created: Creation | undefined = this.model.oData[key]?.__metadata?.created;
    if (created?.functionImport) return undefined;
    const holder = created && this.keyAt(`/${created.key}`);
    if (holder) return this.rootOf(holder);
    const set = setOf(key);
    if (!this.hasDrafts(key) || this.facts.isDraftRoot(set)) return key;
    const values: Values = this.model.getProperty(`/${key}`) ?? {};
    for (const parent of this.parentsOf(set)) {
      if (parent.names.some(([own]) => values[own] === undefined)) continue;
      const address = this.model.createKey(
        parent.set,
        Object.fromEntries(parent.names.map(([own, name]) => [name, values[own]])),
      );
      if (address !== key && this.model.oData[address]) return this.rootOf(address);
    }
    // Its key doesn't tell, but it has been read by way of its document.
    const owners = this.model._oHelpers.store.owners.of(key);
    return owners.find((owner) => this.hasDrafts(owner) && this.facts.isDraftRoot(setOf(owner)));
  }

  /** The items with unsaved edits, for a document that is named by its root. */
  listEdited(path: string): string[] {
    const root = this.keyAt(path);
    return Object.keys(this.model.mChangedEntities).filter((key) => key !== root && this.rootOf(key) === root);
  }

  hasDrafts(key: string): boolean {
    return this.facts.isDraftEnabled(setOf(key));
  }

  nameOf(key: string): string {
    return nameRecord(this.model, key);
  }

  private typeOf(set: string): EntityType | undefined {
    const meta = this.model.getMetaModel();
    return meta.getODataEntityType(meta.getODataEntitySet(set)?.entityType) ?? undefined;
  }

  /** The entity sets that lead to items of this one, if the items tell where they belong. */
  private parentsOf(set: string): Parent[] {
    const meta = this.model.getMetaModel();
    const own = this.typeOf(set)?.property.map(({ name }) => name) ?? [];
    const all: Named[] = meta.getODataEntityContainer()?.entitySet ?? [];
    return all.flatMap(({ name }) => {
      const type = name !== set && this.facts.isDraftEnabled(name) ? this.typeOf(name) : undefined;
      return (type?.navigationProperty ?? []).flatMap((link) => {
        if (meta.getODataAssociationSetEnd(type as EntityType, link.name)?.entitySet !== set) return [];
        const constraint = meta._oIndex.find("association", link.relationship)?.referentialConstraint;
        const keys = (type as EntityType).key.propertyRef.map((key) => key.name);
        const names = keys.map((key): [string, string] => {
          const at = constraint?.principal.propertyRef.findIndex((one: Named) => one.name === key) ?? -1;
          return [constraint?.dependent.propertyRef[at]?.name ?? key, key];
        });
        return names.every(([name]) => own.includes(name)) ? { set: name, names } : [];
      });
    });
  }
}

const setOf = (key: string) => key.split("(")[0];
