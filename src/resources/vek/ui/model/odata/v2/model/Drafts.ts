import log from "vek.util.log";
import script from "vek.util.script";
import type Context from "../../../Context";
import type { Values } from "../../../types";
import ODataUtils from "../../ODataUtils";
import Helper from "./Helper";
import type { CallParameters, Creation } from "./records";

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

  /** The keys of what is drafted below an entity, at any depth. It could never be stored without that. */
  listBelow(key: string): string[] {
    const isBelow = (one: string) => this.store.respell(this.store.creationOf(one)?.key ?? "").startsWith(`${key}/`);
    const keys = Object.keys(this.helpers.changes.records).filter(isBelow);
    return keys.flatMap((below) => [below, ...this.listBelow(below)]);
  }
}
