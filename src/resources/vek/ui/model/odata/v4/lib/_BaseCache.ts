import log from "vek.util.log";
import script from "vek.util.script";
import type { Value, Values } from "../../../types";
import Helper, { type ChangeListener, type ListenersByPath, type ODataError } from "./_Helper";
import queryString from "./_queryString";
import type Requestor from "./_Requestor";
import type SyncPromise from "./_SyncPromise";

/** A PATCH without an answer yet. */
interface Patch {
  path: string;
  promise: Promise<Value>;
  entity: Values;
  entityPath: string;
  change: Values;
  /** The change that brings back the value before it. */
  undo: Values;
}

const DELETING = "$pelto.deleting";

/** What both kinds of cache do with the data that they hold: change it, delete it, and tell its listeners. */
export default abstract class BaseCache {
  sResourcePath: string;
  mChangeListeners: ListenersByPath = Object.create(null);
  /** The promises of the pending changes by the path of their property. */
  readonly mPatchRequests: Record<string, Promise<Value>[]> = Object.create(null);
  /** In the order in which they were made. */
  private patches: Patch[] = [];

  constructor(
    readonly oRequestor: Requestor,
    resourcePath: string,
    readonly mQueryOptions?: Values,
  ) {
    this.sResourcePath = resourcePath + queryString.buildQueryString(mQueryOptions);
  }

  /** The value at a path within the cache, read from the service if need be. */
  protected abstract fetchAt(groupId: string | undefined, path: string): SyncPromise;

  /** Changes the cached value at once and sends a PATCH. Only a change that is taken back is undone. */
  update(groupId: string, propertyPath: string, value: Value, editUrl: string, entityPath = ""): Promise<Value> {
    const patched = this.fetchAt(groupId, entityPath).then((entity) => {
      if (!entity) throw new Error(`Cannot update '${propertyPath}': '${entityPath}' does not exist`);
      // Together with the deletion it would be refused, and so would all changes that travel with them.
      if (entity[DELETING]) throw new Error(`Cannot update '${propertyPath}': '${entityPath}' is being deleted`);
      const cachedPath = this.cachedPathOf(propertyPath);
      const undo = extract(entity, cachedPath.split("/"));
      const promise = this.sendChange("PATCH", groupId, editUrl, entity, nest(propertyPath, value));
      const change = nest(cachedPath, value);
      const patch = { path: Helper.buildPath(entityPath, cachedPath), promise, entity, entityPath, change, undo };
      this.addPatch(patch);
      const merge = (fresh: Values) => Helper.updateCache(this.mChangeListeners, patch.entityPath, entity, fresh);
      const answered = promise.then(
        (response) => {
          this.dropPatch(patch);
          // The answer does not know what was entered since.
          const entered = this.patches.filter((other) => other.entity === entity).map((other) => other.change);
          merge(script.deepExtend({}, this.cachedFormOf(response, propertyPath), ...entered));
          return response;
        },
        (error: ODataError) => {
          const next = this.patches.slice(this.patches.indexOf(patch) + 1).find(({ path }) => path === patch.path);
          this.dropPatch(patch);
          if (error.canceled && next) next.undo = patch.undo;
          else if (error.canceled) merge(patch.undo);
          throw error;
        },
      );
      merge(change);
      return answered;
    });
    return Promise.resolve(patched);
  }

  /** Where the cached entity holds a property. */
  protected cachedPathOf(propertyPath: string): string {
    return propertyPath;
  }

  /** The answer to a PATCH in the shape of the cached entity. */
  protected cachedFormOf(response: Value, _propertyPath: string): Value {
    return response;
  }

  /** Deletes an entity that another one refers to, alone or in a list; `onDeleted` gets its place in the list. */
  protected deleteNested(groupId: string, editUrl: string, path: string, onDeleted: (index?: number) => void) {
    const slash = path.lastIndexOf("/");
    const [parentPath, key] = [path.slice(0, Math.max(slash, 0)), path.slice(slash + 1)];
    return this.fetchAt(groupId, parentPath).then(async (parent) => {
      const entity = parent[key];
      await this.sendDelete(groupId, editUrl, entity);
      if (!Array.isArray(parent)) {
        Helper.updateCache(this.mChangeListeners, parentPath, parent, { [key]: null });
        onDeleted();
        return;
      }
      const index = parent.indexOf(entity);
      if (index < 0) return;
      parent.splice(index, 1);
      this.closeGap(`${parentPath}/`, index);
      onDeleted(index);
    });
  }

  protected async sendDelete(groupId: string, editUrl: string, entity: Values): Promise<void> {
    if (entity[DELETING]) throw new Error(`Must not delete twice: ${editUrl}`);
    entity[DELETING] = true;
    try {
      await this.sendChange("DELETE", groupId, editUrl, entity);
    } catch (error) {
      const { status, isOfSeveral } = error as ODataError;
      // Somebody else was quicker, which is as good.
      if (status === 404 && !isOfSeveral) return;
      delete entity[DELETING];
      throw error;
    }
  }

  private sendChange(method: string, groupId: string, editUrl: string, entity: Values, body?: Values) {
    const url = editUrl + queryString.buildQueryString(this.mQueryOptions, true);
    return this.oRequestor.request(method, url, groupId, { "If-Match": entity["@odata.etag"] }, body);
  }

  hasPendingChanges(path: string): boolean {
    return Object.keys(this.mPatchRequests).some((key) => isAtOrBelow(key, path));
  }

  /** Takes back the changes at and below the path that have not been sent. */
  resetChanges(path: string): void {
    this.removePatches(path);
    for (const key of Object.keys(this.mPatchRequests)) if (isAtOrBelow(key, path)) delete this.mPatchRequests[key];
  }

  protected removePatches(path: string): void {
    for (const patch of this.patches.toReversed()) {
      if (isAtOrBelow(patch.path, path)) this.oRequestor.removePatch(patch.promise);
    }
  }

  /**
   * Pending changes and listeners follow their entities when one of the list is deleted. Its own changes get a position
   * that nobody shows.
   */
  protected closeGap(listPrefix: string, deleted: number): void {
    const indexIn = (path: string) =>
      path.startsWith(listPrefix) ? Number.parseInt(path.slice(listPrefix.length), 10) : -1;
    const move = (path: string) => {
      const index = indexIn(path);
      return listPrefix + path.slice(listPrefix.length).replace(/^\d+/, String(index > deleted ? index - 1 : -1));
    };
    for (const patch of [...this.patches]) {
      if (!(indexIn(patch.path) >= deleted)) continue;
      this.dropPatch(patch);
      this.addPatch(Object.assign(patch, { path: move(patch.path), entityPath: move(patch.entityPath) }));
    }
    const listeners = Object.entries(this.mChangeListeners).filter(([path]) => indexIn(path) !== deleted);
    this.mChangeListeners = Object.create(null);
    for (const [path, list] of listeners) this.mChangeListeners[indexIn(path) > deleted ? move(path) : path] = list;
  }

  private addPatch(patch: Patch): void {
    this.patches.push(patch);
    this.mPatchRequests[patch.path] = [...(this.mPatchRequests[patch.path] ?? []), patch.promise];
  }

  private dropPatch(patch: Patch): void {
    this.patches = this.patches.filter((other) => other !== patch);
    removeByPath(this.mPatchRequests, patch.path, patch.promise);
  }

  protected addListener(path: string, listener?: ChangeListener): void {
    const listeners = this.mChangeListeners[path] ?? [];
    if (listener && !listeners.includes(listener)) this.mChangeListeners[path] = [...listeners, listener];
  }

  /** Without a listener, all are dropped. */
  protected removeListener(path: string, listener?: ChangeListener): void {
    if (listener) removeByPath(this.mChangeListeners, path, listener);
    else this.mChangeListeners = Object.create(null);
  }

  /** @param origin Says for the log where the walk began, up to the path. */
  protected drillDown(start: Value, path: string, origin: string): Value {
    let value = start;
    for (const segment of path ? path.split("/") : []) {
      value = Helper.isObject(value) ? value[segment] : undefined;
      if (value !== undefined) continue;
      const message = `Failed to drill-down into ${origin}${path}, invalid segment: ${segment}`;
      log.error(message, undefined, "vek.ui.model.odata.v4.lib._Cache");
      break;
    }
    return value;
  }

  toString(): string {
    return this.oRequestor.getServiceUrl() + this.sResourcePath;
  }
}

const isAtOrBelow = (key: string, path: string) => !path || key === path || key.startsWith(`${path}/`);

function removeByPath<T>(lists: Record<string, T[] | undefined>, path: string, member: T): void {
  const rest = lists[path]?.filter((other) => other !== member);
  if (rest?.length) lists[path] = rest;
  else delete lists[path];
}

/** Records along the path, with the value at the end. */
function nest(path: string, value: Value): Values {
  return path.split("/").reduceRight((inner, name) => ({ [name]: inner }), value);
}

/** What the record holds along the path, as far as the path exists. */
function extract(record: Values, [name, ...rest]: string[]): Values {
  return { [name]: rest.length && Helper.isObject(record[name]) ? extract(record[name], rest) : record[name] };
}
