import conversion from "../../../type/conversion";
import whileAlive from "../../../whileAlive";
import failures from "../../client/failures";
import type { Handle, RequestError } from "../../client/records";
import type ODataModel from "../ODataModel";
import Conflicts from "./Conflicts";
import type Creations from "./Creations";
import type Groups from "./Groups";
import type Operations from "./Operations";
import type RequestQueue from "./RequestQueue";
import type { CallParameters, Creation, OnSuccess, Place, Request, Response } from "./records";

type Caller = Pick<CallParameters, "success" | "error">;

export interface Deletion {
  /** Of the entity. */
  key: string;
  path: string;
  parameters: CallParameters;
  callers: Caller[];
  /** Once it has been queued. */
  request?: Request;
  abort?: () => void;
  /** The entity is being created. */
  created?: Promise<void>;
  /** A save that takes it along has been asked for. */
  isAsked?: boolean;
  /** The last save could not carry it out. */
  isRefused?: boolean;
  /** Its callers have heard of its end. */
  hasEnded?: boolean;
}

const NO_CONTENT: Response = { statusCode: 204, statusText: "No Content", headers: {} };

/**
 * Deletions that wait for a save, or for the creation of their entity. They are pending until the service has carried
 * them out or they are discarded: what a save could not carry out goes with the next one.
 */
export default class Deletions {
  private readonly waiting = new Map<string, Deletion>();
  /** Those who wait for a deletion that has left by itself, by the entity's key. */
  private readonly leaving = new Map<string, Caller[]>();
  /** Entities that the service didn't find when it was to delete them. */
  private readonly missing = new Set<string>();

  /** @param onGone Takes an entity out of the model. */
  constructor(
    private readonly model: ODataModel,
    private readonly groups: Groups,
    private readonly queue: RequestQueue,
    private readonly operations: Operations,
    private readonly creations: Creations,
    private readonly conflicts: Conflicts,
    private readonly onGone: (key: string) => void,
  ) {}

  exist(): boolean {
    return this.waiting.size > 0;
  }

  get keys(): string[] {
    return [...this.waiting.keys()];
  }

  has(key: string): boolean {
    return this.waiting.has(key) || this.missing.has(key);
  }

  hasUnsent(): boolean {
    return [...this.waiting.values()].some(({ isAsked }) => !isAsked);
  }

  remove(path: string, parameters: CallParameters = {}): Handle {
    const { model } = this;
    const place: Place = {};
    const entity = model.getEntityByPath(path.split("?")[0], parameters.context, place);
    const key = entity ? (place.key as string) : model._normalizePath(path, parameters.context).slice(1);
    const created: Creation | undefined = entity?.__metadata?.created;
    const isDraft = !!created && !created.functionImport;
    const isOfEntity = !place.propertyPath && !key.includes("/");
    if (!isOfEntity) return this.operations.remove(path, parameters);
    if (!isDraft && !this.isDeferred(parameters)) return this.removeNow(key, path, parameters);

    const known = this.waiting.get(key);
    const deletion: Deletion = known ?? { key, path, parameters, callers: [] };
    deletion.callers.push({
      success: whileAlive.call(model, parameters.success),
      error: whileAlive.call(model, parameters.error),
    });
    if (!known) {
      this.waiting.set(key, deletion);
      if (isDraft) this.removeDraft(deletion);
      else this.enqueue(deletion);
    }
    return { abort: () => this.giveUp(deletion, true) };
  }

  /**
   * Who deletes what somebody else has deleted, or he himself without hearing of it, has what he wants. Nothing is deleted
   * twice: by the second time the service may have given the key to a new entity.
   */
  private removeNow(key: string, path: string, parameters: CallParameters): Handle {
    const { leaving, model } = this;
    const caller: Caller = {
      success: whileAlive.call(model, parameters.success),
      error: whileAlive.call(model, parameters.error),
    };
    const others = leaving.get(key);
    if (others) {
      others.push(caller);
      return { abort: () => {} };
    }
    const callers = [caller];
    leaving.set(key, callers);
    const end = (tell: (caller: Caller) => void) => {
      if (leaving.get(key) === callers) leaving.delete(key);
      for (const each of callers) tell(each);
    };
    const error = async (failure: RequestError) => {
      if (Conflicts.saysGone(failure)) this.missing.add(key);
      const isGone = this.missing.has(key) && (await this.conflicts.read(key));
      this.missing.delete(key);
      end((each) => (isGone ? each.success?.(undefined, NO_CONTENT) : each.error?.(failure)));
    };
    const success: OnSuccess = (data, response) => end((each) => each.success?.(data, response));
    return this.operations.remove(path, { ...parameters, success, error });
  }

  /** The service need not be asked to delete what it has never seen. */
  private removeDraft(deletion: Deletion): void {
    const { key } = deletion;
    if (this.creations.isStored(key)) {
      this.waiting.delete(key);
      const message = conversion.text("MODEL_CREATED_SOMEWHERE");
      Promise.resolve().then(() => this.end(deletion, ({ error }) => error?.({ message })));
      return;
    }
    const context = this.model.getContext(`/${key}`);
    const created = this.creations.endOf(key, this.model.isLaundering(`/${key}`));
    if (!created) {
      this.onGone(key);
      Promise.resolve().then(() => this.succeed(deletion));
      this.waiting.delete(key);
      return;
    }
    deletion.created = created.then(() => {
      deletion.created = undefined;
      if (!this.isOpen(deletion)) return undefined;
      this.waiting.delete(key);
      // The context has gone along to the service's key.
      deletion.path = context.getPath();
      deletion.key = deletion.path.slice(1);
      if (deletion.key !== key) {
        this.waiting.set(deletion.key, deletion);
        return this.enqueue(deletion);
      }
      this.onGone(key);
      return this.succeed(deletion);
    });
  }

  private enqueue(deletion: Deletion): Promise<void> {
    const { path, parameters } = deletion;
    const isRepeated = deletion.isRefused;
    deletion.request = undefined;
    deletion.isRefused = false;
    const build = this.operations.prepareRemoval(path, {
      ...parameters,
      // What is sent again goes with the version that the user has seen since.
      ...(isRepeated && { eTag: undefined }),
      success: (data, response) => this.succeed(deletion, data, response),
      error: (failure) => this.fail(deletion, failure),
    });
    return new Promise((resolve) => {
      const handle = this.queue.schedule((own) => {
        deletion.request = build(own);
        resolve();
        return deletion.request;
      });
      deletion.abort = handle.abort;
    });
  }

  private succeed(deletion: Deletion, data?: unknown, response = NO_CONTENT): void {
    if (this.isOpen(deletion)) this.waiting.delete(deletion.key);
    this.end(deletion, ({ success }) => success?.(data, response));
  }

  private fail(deletion: Deletion, failure: RequestError): void {
    if (deletion.hasEnded) return;
    const { key, request, callers, parameters } = deletion;
    const isKept = this.isOpen(deletion) && failure.message !== failures.ABORTED && this.isDeferred(parameters);
    if (!isKept) {
      if (this.isOpen(deletion)) this.waiting.delete(key);
      this.end(deletion, ({ error }) => error?.(failure));
      return;
    }
    Object.assign(deletion, { isRefused: true, isAsked: false });
    for (const { error } of [...callers]) error?.(failure);
    if (request && !this.model.bDestroyed) this.conflicts.follow(key, request, failure);
  }

  /** Those that a save of the group, or of all, takes along. */
  claim(isOwn: (key: string) => boolean, groupId?: string): Deletion[] {
    const isMeant = ({ key, parameters }: Deletion) => isOwn(key) && (!groupId || groupId === groupOf(parameters));
    const claimed = [...this.waiting.values()].filter(isMeant);
    for (const deletion of claimed) deletion.isAsked = true;
    return claimed;
  }

  /** Queues again what the last save could not carry out, and gives the requests. */
  async repeat(claimed: readonly Deletion[]): Promise<(Request | undefined)[]> {
    const refused = claimed.filter((deletion) => deletion.isRefused && this.isOpen(deletion));
    await Promise.all(refused.map((deletion) => this.enqueue(deletion)));
    return refused.map(({ request }) => request);
  }

  /** Takes back those of the given entity, or all. False if there are none. */
  discard(key?: string): boolean {
    const meant = [...this.waiting.values()].filter((deletion) => !key || deletion.key === key);
    for (const deletion of meant) this.giveUp(deletion);
    return meant.length > 0;
  }

  /** The entity has proved to be gone. */
  confirm(key: string): void {
    const deletion = this.waiting.get(key);
    if (!deletion) return;
    this.succeed(deletion);
    deletion.abort?.();
  }

  /** The key belongs to a new entity, which can be deleted, too. */
  forget(key: string): void {
    this.leaving.delete(key);
    this.waiting.delete(key);
  }

  destroy(): void {
    this.waiting.clear();
  }

  /** What is on its way may be carried out, and its callers hear of that. */
  private giveUp(deletion: Deletion, isAborted = false): void {
    const isOnItsWay = !!deletion.request?._handle && !deletion.isRefused;
    if (this.isOpen(deletion)) this.waiting.delete(deletion.key);
    if (isAborted || !isOnItsWay) deletion.abort?.();
    if (!isOnItsWay) this.end(deletion, ({ error }) => error?.(failures.abortError()));
  }

  /** Each caller hears of it once. */
  private end(deletion: Deletion, tell: (caller: Caller) => void): void {
    deletion.hasEnded = true;
    for (const caller of deletion.callers.splice(0)) tell(caller);
  }

  private isOpen(deletion: Deletion): boolean {
    return this.waiting.get(deletion.key) === deletion;
  }

  private isDeferred(parameters: CallParameters): boolean {
    return this.groups.isDeferred(groupOf(parameters));
  }
}

const groupOf = ({ groupId, batchGroupId }: CallParameters) => groupId ?? batchGroupId;
