import conversion from "../../../type/conversion";
import whileAlive from "../../../whileAlive";
import failures from "../../client/failures";
import type { Handle, RequestError } from "../../client/records";
import type Heart from "../../sync/Heart";
import type { Change, Save } from "../../sync/types";
import type ODataModel from "../ODataModel";
import type Groups from "./Groups";
import type LostCreations from "./LostCreations";
import type Operations from "./Operations";
import type { CallParameters, Place, QueuedRequest, Request, Response } from "./records";

type Caller = Pick<CallParameters, "success" | "error">;

interface Deletion {
  path: string;
  parameters: CallParameters;
  callers: Caller[];
}

const NO_CONTENT: Response = { statusCode: 204, statusText: "No Content", headers: {} };

/** Deletions of entities, with those who wait for them. */
export default class Deletions {
  private readonly known = new Map<Change, Deletion>();

  constructor(
    private readonly model: ODataModel,
    private readonly heart: Heart,
    private readonly groups: Groups,
    private readonly operations: Operations,
    private readonly lostCreations: LostCreations,
  ) {}

  remove(path: string, parameters: CallParameters = {}): Handle {
    const { model, heart } = this;
    const place: Place = {};
    const entity = model.getEntityByPath(path.split("?")[0], parameters.context, place);
    const key = entity ? (place.key as string) : model._normalizePath(path, parameters.context).slice(1);
    if (place.propertyPath || key.includes("/")) return this.operations.remove(path, parameters);
    const caller: Caller = {
      success: whileAlive.call(model, parameters.success),
      error: whileAlive.call(model, parameters.error),
    };
    if (this.lostCreations.isStored(key)) {
      const message = conversion.text("MODEL_CREATED_SOMEWHERE");
      Promise.resolve().then(() => caller.error?.({ message }));
      return { abort() {} };
    }
    const groupId = parameters.groupId ?? parameters.batchGroupId;
    const group = this.groups.isDeferred(groupId) ? String(groupId) : undefined;
    const change = heart.delete(key, group);
    const deletion = this.known.get(change) ?? { path, parameters, callers: [] };
    this.known.set(change, deletion);
    deletion.callers.push(caller);
    // The service need not be asked to delete what it has never seen.
    if (change.state !== "waiting") Promise.resolve().then(() => this.settle(change));
    else if (group === undefined) {
      change.group = undefined;
      model._oHelpers.queue.sendLone();
    }
    return { abort: () => heart.giveUp(change) };
  }

  /** A new entity may have got its own key since it was deleted. */
  write(change: Change): Request {
    const { path, parameters } = this.known.get(change) as Deletion;
    const query = path.split(/(?=\?)/)[1] ?? "";
    return this.operations.buildRemoval(`/${change.key}${query}`, { ...parameters, context: undefined });
  }

  enqueue(change: Change): QueuedRequest {
    const { parameters } = this.known.get(change) as Deletion;
    const request = this.write(change);
    const fnSuccess: Caller["success"] = (...answer) => this.end(change, (one) => one.success?.(...answer));
    return {
      request,
      parts: [{ request, fnSuccess }],
      groupId: parameters.groupId ?? parameters.batchGroupId,
      changeSetId: parameters.changeSetId,
      changes: [change],
    };
  }

  /** The heart knows how it has ended. What the service has carried out has an answer of its own. */
  settle(change: Change): void {
    const { state, failure } = change;
    const isOnItsWay = this.model._oHelpers.sending.isOnItsWay(change);
    if (!this.known.has(change) || (isOnItsWay && state !== "refused")) return;
    const reason = state === "refused" ? failures.conflictError() : failures.abortError();
    if (state === "stored") this.end(change, ({ success }) => success?.(undefined, NO_CONTENT));
    else this.end(change, ({ error }) => error?.((failure?.error as RequestError | undefined) ?? reason));
  }

  /** What a save could not carry out goes with the next one. */
  noteSave({ changes, failure }: Save): void {
    for (const change of failure ? changes : [])
      for (const { error } of change.state === "waiting" ? [...(this.known.get(change)?.callers ?? [])] : [])
        error?.((failure?.error as RequestError | undefined) ?? failures.conflictError());
  }

  private end(change: Change, tell: (caller: Caller) => void): void {
    const { callers = [] } = this.known.get(change) ?? {};
    this.known.delete(change);
    for (const caller of callers.splice(0)) tell(caller);
  }
}
