import type { Value, Values } from "../../../types";
import BaseCache from "./_BaseCache";
import Helper, { type ChangeListener } from "./_Helper";
import type Requestor from "./_Requestor";
import SyncPromise from "./_SyncPromise";

/** Holds the entities of a collection, and reads the ranges that it lacks. */
export default class CollectionCache extends BaseCache {
  /** By position: the entity, the promise of the request that will bring it, or nothing. */
  aElements: Value[] = [];
  /** -1 until an answer has shown where the collection ends. */
  iMaxElements = -1;
  sContext?: string;
  private readonly deletions = new Set<Promise<void>>();
  private deletedCount = 0;

  constructor(requestor: Requestor, resourcePath: string, queryOptions?: Values) {
    super(requestor, resourcePath, queryOptions);
    this.sResourcePath += this.sResourcePath === resourcePath ? "?" : "&";
  }

  /** The range as `{ "@odata.context", value }`; with a path, the value at that path in the element at `index`. */
  read(
    index: number,
    length: number,
    groupId?: string,
    path?: string,
    onRequested?: () => void,
    listener?: ChangeListener,
  ): SyncPromise {
    if (index < 0) throw new Error(`Illegal index ${index}, must be >= 0`);
    if (length < 0) throw new Error(`Illegal length ${length}, must be >= 0`);
    if (path !== undefined && length !== 1) throw new Error(`Cannot drill-down for length ${length}`);

    return this.fill(index, index + length, groupId, onRequested).then(() => {
      if (path === undefined) {
        return { "@odata.context": this.sContext, value: this.aElements.slice(index, this.limit(index + length)) };
      }
      this.addListener(Helper.buildPath(index, path), listener);
      return this.drillDown(this.aElements[index], path, `${this.sResourcePath}$skip=${index}&$top=1 via `);
    });
  }

  protected fetchAt(groupId: string | undefined, path: string): SyncPromise {
    const [index, ...rest] = path.split("/");
    return this.read(Number(index), 1, groupId, rest.join("/"));
  }

  private limit(end: number): number {
    return this.iMaxElements < 0 ? end : Math.min(end, this.iMaxElements);
  }

  /** Fulfilled once every position of the range that exists holds its entity. */
  private fill(start: number, end: number, groupId?: string, onRequested?: () => void): SyncPromise {
    const last = this.limit(end);
    const pending = new Set<Promise<void>>();
    let requested = false;
    for (let at = start; at < last; at++) {
      if (this.aElements[at] === undefined) {
        let gapEnd = at + 1;
        while (gapEnd < last && this.aElements[gapEnd] === undefined) gapEnd++;
        this.requestRange(at, gapEnd, groupId);
        requested = true;
      }
      if (this.aElements[at] instanceof Promise) pending.add(this.aElements[at]);
    }
    if (requested) onRequested?.();
    if (pending.size === 0) return SyncPromise.resolve();
    // Paging by the server and deletions leave gaps. The group has been sent by then, so they cannot wait for it.
    return SyncPromise.all([...pending]).then(() => this.fill(start, end, "$direct"));
  }

  private requestRange(start: number, end: number, groupId?: string): void {
    const url = `${this.sResourcePath}$skip=${start}&$top=${end - start}`;
    const { aElements: elements, deletedCount } = this;
    const release = () => {
      for (let at = elements.indexOf(promise); at >= 0; at = elements.indexOf(promise, at)) elements[at] = undefined;
    };
    const take = async (response: Values) => {
      while (this.deletions.size) await Promise.allSettled(this.deletions);
      if (elements !== this.aElements) {
        throw Helper.createCanceledError(`Refresh canceled pending request: ${this.oRequestor.getServiceUrl()}${url}`);
      }
      release();
      // Nothing tells whether the server counted the positions before or after a deletion, so they are read again.
      if (deletedCount === this.deletedCount) this.store(response, start, end);
    };
    const promise: Promise<void> = this.oRequestor.request("GET", url, groupId).then(take, (error) => {
      release();
      throw error;
    });
    for (let at = start; at < end; at++) elements[at] = promise;
  }

  private store(response: Values, start: number, end: number): void {
    const entities: Value[] = response.value;
    const reached = start + entities.length;
    this.sContext = response["@odata.context"];
    if (entities.length && reached > this.iMaxElements) this.iMaxElements = -1;
    if (reached < end && !(entities.length && response["@odata.nextLink"])) {
      this.iMaxElements = this.limit(reached);
      this.aElements.length = Math.min(this.aElements.length, this.iMaxElements);
    }
    entities.forEach((entity, i) => {
      this.aElements[start + i] = entity;
    });
  }

  /** @param path An element's index, or a path from there to an entity within the element. */
  _delete(groupId: string, editUrl: string, path: string | number, onDeleted: (index?: number) => void): Promise<void> {
    if (String(path).includes("/")) return Promise.resolve(this.deleteNested(groupId, editUrl, `${path}`, onDeleted));
    const deleted = this.fetchAt(groupId, String(path)).then((entity) => {
      const deletion: Promise<void> = this.sendDelete(groupId, editUrl, entity).then(
        () => {
          this.deletions.delete(deletion);
          this.remove(entity, onDeleted);
        },
        (error) => {
          this.deletions.delete(deletion);
          throw error;
        },
      );
      this.deletions.add(deletion);
      return deletion;
    });
    return Promise.resolve(deleted);
  }

  private remove(entity: Values, onDeleted: (index?: number) => void): void {
    this.deletedCount++;
    const index = this.aElements.indexOf(entity);
    // After a refresh the entity is no longer among the elements.
    if (index >= 0) {
      this.aElements.splice(index, 1);
      this.closeGap("", index);
      if (this.iMaxElements > 0) this.iMaxElements--;
    }
    onDeleted(index < 0 ? undefined : index);
  }

  /** Without arguments, drops all listeners. */
  deregisterChange(index?: number, path?: string, listener?: ChangeListener): void {
    this.removeListener(Helper.buildPath(index, path), listener);
  }

  /** Forgets the data and the changes not yet sent; reads under way fail as canceled. */
  refresh(): void {
    this.sContext = undefined;
    this.iMaxElements = -1;
    this.aElements = [];
    this.removePatches("");
  }
}
