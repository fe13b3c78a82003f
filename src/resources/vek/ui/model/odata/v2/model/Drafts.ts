import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type { Values } from "../../../types";
import ODataUtils from "../../ODataUtils";
import Helper from "./Helper";
import type { CallParameters, Creation, Entity } from "./records";

export interface EntryParameters extends CallParameters {
  /** The first values, or the names of the properties that start at their defaults. */
  properties?: Values | string[];
  /** Gets the context once the metadata is there. */
  created?: (context?: Context) => void;
}

/** Entities that are still to be created. */
export default class Drafts extends Helper {
  /** Drafts an entity. Its context moves on to the service's key when the entity has been saved. */
  create(path: string, parameters: EntryParameters = {}): Context | undefined {
    const { model } = this;
    const { context, headers, changeSetId, eTag, created: callback } = parameters;
    const callbacks = this.callbacksOf(parameters);
    const groupId = parameters.groupId ?? parameters.batchGroupId ?? model.sDefaultChangeGroup;
    const urlParameters = ODataUtils._createUrlParamsArray(parameters.urlParameters);
    const properties = script.deepCopy(parameters.properties);

    const draft = () => {
      const key = model._normalizePath(path, context).slice(1);
      return this.add({ key, ...callbacks, headers, urlParameters, groupId, changeSetId, eTag }, properties);
    };
    if (callback) model.oMetadata.loaded().then(() => callback(draft()));
    else if (model.oMetadata.isLoaded()) return draft();
    else log.error("Tried to use createEntry without created-callback, before metadata is available!");
    return undefined;
  }

  private add(created: Creation, properties?: Values | string[]): Context | undefined {
    const { model } = this;
    const type = model.oMetadata._getEntityTypeByPath(`/${created.key}`);
    if (!type) {
      log.error(`createEntry: there is no entity set "/${created.key}"`);
      return undefined;
    }
    const defaults = type.property
      .filter(({ name }) => !Array.isArray(properties) || properties.includes(name))
      .map((property) => [property.name, model._createPropertyValue(property.type)]);
    const values = script.isPlainObject(properties) ? properties : Object.fromEntries(defaults);
    const setName = model.oMetadata._getEntitySetByPath(`/${created.key}`)?.name ?? type.name;
    const { key, __metadata } = this.helpers.operations.temporaryIdentity(setName, created);
    const change = { ...values, __metadata: { type: type.entityType, ...__metadata } };
    this.store.put(key, script.deepCopy(change));
    this.helpers.changes.create(key);
    return Object.assign(model.getContext(`/${key}`), { bCreated: true });
  }

  /** What is drafted below an entity that is no more could never be stored, and each save would fail. */
  dropBelow(key: string): void {
    for (const below of this.keysBelow(key)) this.helpers.changes.discard(below);
  }

  /** The keys of what goes when a draft is given up. */
  goingWith(key: string): string[] {
    const isDraft = !!this.store.creationOf(key);
    return isDraft ? this.keysBelow(key).flatMap((below) => [below, ...this.goingWith(below)]) : [];
  }

  private keysBelow(key: string): string[] {
    const isBelow = ([, { __metadata }]: [string, Entity]) => __metadata.created?.key.startsWith(`${key}/`);
    return Object.entries(this.helpers.changes.records)
      .filter(isBelow)
      .map(([below]) => below);
  }

  /** Drafts below one that has been created go to its own key. */
  moveBelow(draftKey: string, key: string): void {
    for (const below of this.keysBelow(draftKey)) {
      const { created }: { created: Creation } = this.helpers.changes.records[below].__metadata;
      created.key = key + created.key.slice(draftKey.length);
    }
    this.helpers.sending.moveBelow(draftKey, key);
  }
}
