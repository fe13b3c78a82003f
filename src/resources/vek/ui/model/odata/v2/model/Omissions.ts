import script from "vek.util.script";
import type { Value } from "../../../types";
import edmValues from "../../client/edmValues";
import headerOf from "../../client/headerOf";
import type { EntityType } from "../../metadata/schema";
import Helper from "./Helper";
import type { Entity, Request, Response } from "./records";

/**
 * What an answer says: all that it was asked for; a part of a new entity, the rest of which has yet to be read; nothing but
 * that the service has carried out the change; or not even that.
 */
export type Content = "all" | "a part" | "nothing" | "unknown";

/** What services leave out of their answers, as far as the request and the metadata tell it. */
export default class Omissions extends Helper {
  /** Whether there is no answer but its status. */
  static isBare({ method }: Request, { statusCode, body }: Response): boolean {
    return Number(statusCode) === 204 || (method !== "GET" && !body?.trim());
  }

  /** Completes the answer's data, once. */
  fill(request: Request, response: Response): Content {
    response._content ??= this.complete(request, response);
    return response._content;
  }

  private complete(request: Request, response: Response): Content {
    const path = this.endpoint.pathOf(request);
    const type = this.model.oMetadata._getEntityTypeByPath(path);
    const hasIdentity = !!response.data?.__metadata;
    if (type) this.identify(response.data, type, request.method === "GET" ? path : undefined);
    const isBare = Omissions.isBare(request, response);
    const created = this.store.creationOf(request.key);
    if (request.method === "GET" || created?.functionImport) {
      if (isBare) return "nothing";
      return response.data === undefined ? "unknown" : "all";
    }
    if (hasIdentity) return "all";
    if (created && type && this.completeCreated(request, response, type)) return "a part";
    if (response.data?.__metadata) return "all";
    if (!isBare && !isOfService(response) && !isOfEntity(response.data, request)) return "unknown";
    // Whoever has sent it looks for the new entity.
    if (created) response.data = undefined;
    return "nothing";
  }

  /** The key properties of entities without `__metadata` tell their addresses. @param path That of the answer as a whole. */
  private identify(data: Value, type: EntityType, path = ""): void {
    const { oMetadata: metadata } = this.model;
    const set = metadata._getEntitySetByType(type);
    const isList = Array.isArray(data?.results);
    const [, own] = (!isList && /^\/([^/]+\))$/.exec(path)) || [];
    for (const entity of (isList ? data.results : [data]) as Entity[]) {
      if (!script.isPlainObject(entity) || entity.__metadata) continue;
      for (const { name, type: propertyType } of type.property)
        if (typeof entity[name] === "string") entity[name] = edmValues.read(entity[name], propertyType);
      const hasKey = type.key?.propertyRef.every(({ name }) => entity[name] != null);
      const key = set && hasKey ? this.model.createKey(set.name, entity) : own;
      if (!key) continue;
      entity.__metadata = { uri: `${this.endpoint.url}/${key}`, type: type.entityType };
      for (const name of metadata._getNavigationPropertyNames(type)) {
        const related = metadata._getEntityTypeByNavProperty(type, name);
        if (Array.isArray(entity[name])) entity[name] = { results: entity[name] };
        if (related) this.identify(entity[name], related);
      }
    }
  }

  /** What was sent stands for what the answer lacks of a new entity. False if that is nothing, or nobody knows where it is. */
  private completeCreated(request: Request, response: Response, type: EntityType): boolean {
    const { data, headers } = response;
    const uri = data?.__metadata?.uri ?? headerOf("Location", headers) ?? headerOf("OData-EntityId", headers);
    const given: Entity = script.isPlainObject(data) ? data : {};
    if (!uri || (given.__metadata && type.property.every(({ name }) => name in given))) return false;
    const values = type.property
      .map(({ name }) => [name, given[name] ?? request.data[name]])
      .filter(([, value]) => value !== undefined);
    response.data = { __metadata: { uri, type: type.entityType }, ...Object.fromEntries(values) };
    return true;
  }
}

/** A logon may stand in for a service, but hardly for a part of a `$batch`, and it creates nothing. */
function isOfService({ isPart, statusCode, headers, body = "" }: Response): boolean {
  if (headerOf("Content-Type", headers)?.includes("html")) return false;
  const isInItsForm = /^\s*\{\s*("d"\s*:|\}\s*$)/.test(body) || !!headerOf("DataServiceVersion", headers);
  return !!isPart || Number(statusCode) === 201 || isInItsForm;
}

/** Whether an answer to a change knows something of what was sent. */
function isOfEntity(answer: Value, { data: sent }: Request): boolean {
  if (!script.isPlainObject(sent)) return answer !== undefined;
  const members = Object.keys(sent).filter((name) => name !== "__metadata");
  return script.isPlainObject(answer) && (!members.length || members.some((name) => name in answer));
}
