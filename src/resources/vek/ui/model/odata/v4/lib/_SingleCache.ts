import type { Value, Values } from "../../../types";
import BaseCache from "./_BaseCache";
import Helper, { type ChangeListener } from "./_Helper";
import type Requestor from "./_Requestor";
import SyncPromise from "./_SyncPromise";

const DELETED = "$pelto.deleted";

/** Holds one resource: an entity, a property, or the result of a function or an action. */
export default class SingleCache extends BaseCache {
  oPromise?: SyncPromise;
  bPosting = false;

  /**
   * @param bSingleProperty The answer holds a property's value in `value`.
   * @param bPost The resource is an action, whose result comes from `post`.
   */
  constructor(
    requestor: Requestor,
    resourcePath: string,
    queryOptions?: Values,
    readonly bSingleProperty?: boolean,
    readonly bPost?: boolean,
  ) {
    super(requestor, resourcePath, queryOptions);
  }

  read(groupId?: string, path = "", onRequested?: () => void, listener?: ChangeListener): SyncPromise {
    return this.fetchResource(groupId, onRequested).then((resource) => {
      if (!this.bSingleProperty && resource?.[DELETED]) throw new Error("Cannot read a deleted entity");
      this.addListener(this.cachedPathOf(path), listener);
      const value = this.bSingleProperty ? (resource?.value ?? null) : resource;
      return this.drillDown(value, path, `${this.sResourcePath}/`);
    });
  }

  private fetchResource(groupId?: string, onRequested?: () => void): SyncPromise {
    if (this.oPromise) return this.oPromise;
    if (this.bPost) throw new Error("Read before a POST request");
    const promise: SyncPromise = SyncPromise.resolve(
      this.oRequestor.request("GET", this.sResourcePath, groupId).then((resource) => {
        if (this.oPromise !== promise) throw Helper.createCanceledError(`Refresh canceled pending request: ${this}`);
        return resource;
      }),
    );
    this.oPromise = promise;
    onRequested?.();
    return promise;
  }

  protected fetchAt(groupId: string | undefined, path: string): SyncPromise {
    return this.bSingleProperty ? this.fetchResource(groupId) : this.read(groupId, path);
  }

  protected cachedPathOf(propertyPath: string): string {
    return this.bSingleProperty ? "value" : propertyPath;
  }

  protected cachedFormOf(response: Value, propertyPath: string): Value {
    return this.bSingleProperty ? { value: response?.[propertyPath] } : response;
  }

  /** Invokes the action; later reads give its result. */
  post(groupId: string | undefined, data: Values, eTag?: string): Promise<Value> {
    if (!this.bPost) throw new Error("POST request not allowed");
    if (this.bPosting) throw new Error("Parallel POST requests not allowed");
    const promise = this.oRequestor
      .request("POST", this.sResourcePath, groupId, { "If-Match": eTag }, data)
      .finally(() => {
        this.bPosting = false;
      });
    this.bPosting = true;
    this.oPromise = SyncPromise.resolve(promise);
    return promise;
  }

  /** @param path Leads to an entity within the resource; the empty path deletes the resource itself. */
  _delete(groupId: string, editUrl: string, path: string, onDeleted: (index?: number) => void): Promise<void> {
    if (path) return Promise.resolve(this.deleteNested(groupId, editUrl, path, onDeleted));
    const deleted = this.read(groupId).then(async (entity) => {
      await this.sendDelete(groupId, editUrl, entity);
      entity[DELETED] = true;
      onDeleted();
    });
    return Promise.resolve(deleted);
  }

  /** Without arguments, drops all listeners. */
  deregisterChange(path = "", listener?: ChangeListener): void {
    this.removeListener(this.cachedPathOf(path), listener);
  }

  /** Forgets the data and the changes not yet sent; a read under way fails as canceled. */
  refresh(): void {
    if (this.bPost) throw new Error("Refresh not allowed when using POST");
    this.oPromise = undefined;
    this.removePatches("");
  }
}
