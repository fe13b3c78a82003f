import conversion from "../../../type/conversion";
import failures from "../../client/failures";
import noContent from "../../client/noContent";
import type { Handle, RequestError } from "../../client/records";
import kindOfStatus from "../../kindOfStatus";
import is from "../../sync/is";
import type { Change, Save } from "../../sync/types";
import Helper from "./Helper";
import type { Callbacks } from "./joinAnswers";
import type { CallParameters, Grouping, Request } from "./records";

interface Deletion {
  path: string;
  parameters: CallParameters;
  callers: Callbacks[];
}

/** Deletions of entities, with those who wait for them. */
export default class Deletions extends Helper {
  private readonly known = new Map<Change, Deletion>();

  remove(path: string, parameters: CallParameters = {}): Handle {
    const { heart, records, store } = this.helpers;
    const [key, ...below] = store.followLinks(this.endpoint._normalizePath(path, parameters.context));
    if (below.length) return this.helpers.operations.remove(path, parameters);
    const caller = this.callbacksOf(parameters);
    if (this.helpers.lostCreations.stored.has(key)) {
      const message = conversion.text("MODEL_CREATED_SOMEWHERE");
      Promise.resolve().then(() => caller.error?.({ message }));
      return { abort() {} };
    }
    const groupId = parameters.groupId ?? parameters.batchGroupId;
    const group = this.helpers.groups.isDeferred(groupId) ? String(groupId) : undefined;
    const change = heart.delete(store.get(key) ? key : store.adopt(key), group);
    const deletion = this.known.get(change) ?? { path, parameters, callers: [] };
    this.known.set(change, deletion);
    const { eTag } = parameters;
    // Who gives that of the present version means whatever the user himself makes of it until then.
    if (eTag && !heart.readings.isOwn(change.key, eTag)) records.eTags.set(change, eTag);
    deletion.callers.push(caller);
    if (group === undefined) {
      change.group = undefined;
      this.helpers.queue.sendLone();
    }
    return { abort: () => heart.discard(change) };
  }

  /** A new entity may have got its own key since it was deleted. */
  write(change: Change): Request {
    const { path, parameters } = this.known.get(change) as Deletion;
    const query = path.split(/(?=\?)/)[1] ?? "";
    const address = `/${change.key}${query}`;
    return this.helpers.operations.prepareRemoval(address, { ...parameters, context: undefined }).build();
  }

  groupingOf(change: Change): Grouping | undefined {
    const { groupId, batchGroupId, changeSetId } = this.known.get(change)?.parameters ?? {};
    return this.known.has(change) ? { groupId: groupId ?? batchGroupId, changeSetId } : undefined;
  }

  /** Of a new entity that is on show in two rows, both deletions leave as one. */
  follow(changes: readonly Change[]): Callbacks {
    return {
      success: (...answer) => {
        for (const one of changes) this.end(one, (caller) => caller.success?.(...answer));
      },
      error: () => {
        for (const one of changes) if (!is.open(one)) this.tell(one);
      },
    };
  }

  /** The heart knows how it has ended. Those who wait for an answer hear of that. */
  settle(change: Change): void {
    if (!this.helpers.sending.isOnItsWay(change)) Promise.resolve().then(() => this.tell(change));
  }

  private tell(change: Change): void {
    const { state, failure } = change;
    const reason = state === "refused" ? failures.conflictError() : failures.abortError();
    if (state === "stored") this.end(change, ({ success }) => success?.(undefined, noContent));
    else this.end(change, ({ error }) => error?.((failure?.error as RequestError | undefined) ?? reason));
  }

  /** What a save could not carry out, as far as anybody knows, goes with the next one. */
  noteSave({ changes, failure }: Save): void {
    if (!failure) return;
    const error = failure.error as RequestError | undefined;
    for (const change of changes) {
      const deletion = is.open(change) && this.known.get(change);
      if (!deletion) continue;
      // Its application may have given an old one, with which no save would ever go through. Now its user has been told.
      if (!error || kindOfStatus(error.statusCode) === "conflict") this.helpers.records.eTags.delete(change);
      for (const caller of [...deletion.callers]) caller.error?.(error ?? failures.conflictError());
    }
  }

  private end(change: Change, tell: (caller: Callbacks) => void): void {
    const { callers = [] } = this.known.get(change) ?? {};
    this.known.delete(change);
    for (const caller of callers.splice(0)) tell(caller);
  }
}
