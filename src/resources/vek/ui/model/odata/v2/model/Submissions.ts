import userPress from "vek/ui/base/userPress";
import log from "vek.util.log";
import type { Values } from "../../../types";
import whileAlive from "../../../whileAlive";
import type { Handle } from "../../client/records";
import nameDocument, { type DocumentOf } from "../../nameDocument";
import type Heart from "../../sync/Heart";
import type { Change } from "../../sync/types";
import type ODataModel from "../ODataModel";
import type Changes from "./Changes";
import type EntityStore from "./EntityStore";
import type Groups from "./Groups";
import leftOfGroup from "./leftOfGroup";
import type Operations from "./Operations";
import type RefusedParts from "./RefusedParts";
import type RequestQueue from "./RequestQueue";
import type { CallParameters, Creation, GroupQueue, OnError, OnSuccess, Place, QueuedRequest, Queues } from "./records";
import type Saves from "./Saves";

export interface SubmitParameters extends Pick<CallParameters, "groupId" | "batchGroupId" | "success" | "error"> {
  merge?: boolean;
  /**
   * The change set in which an entity's edits travel, ahead of all that waits there. With null they stay for a later
   * submit, and with nothing in the change set that they are in.
   */
  changeSetOf?: (key: string) => string | null | undefined;
  /**
   * With `changeSetOf`: when the user has asked for the save, by `performance.now()`. Without it the save also takes what would
   * replace values that he can't have seen by then.
   */
  pressedAt?: number;
  /**
   * Tells which records belong together. What is refused of them then leaves all others in peace; without it nothing of the
   * change set is stored.
   */
  documentOf?: DocumentOf;
  /**
   * For a save that nobody has pressed for: the entities of which the service stores all that it takes. What it refuses stays
   * behind until it is changed, or goes with another save.
   */
  storesPartOf?: (key: string) => boolean;
}

/** The saves that the application has asked for. */
export default class Submissions {
  /** Of each that has not ended: what it takes along. */
  private readonly open = new Set<(change: Change) => boolean>();

  constructor(
    private readonly model: ODataModel,
    private readonly heart: Heart,
    private readonly changes: Changes,
    private readonly store: EntityStore,
    private readonly groups: Groups,
    private readonly queue: RequestQueue,
    private readonly operations: Operations,
    private readonly saves: Saves,
    private readonly refusedParts: RefusedParts,
  ) {}

  /** Sends what waits in one deferred group, or in all. The callbacks are for each `$batch`. */
  submit(parameters: SubmitParameters = {}): Required<Handle> {
    const { abort, completed } = this.beginOnceChecked(parameters);
    return { abort, completed: whileAlive.settle(this.model, completed) };
  }

  private beginOnceChecked(parameters: SubmitParameters): Required<Handle> {
    const checked = leftOfGroup.whenChecked(this.model, parameters.groupId ?? parameters.batchGroupId);
    // Who sorts the changes by documents may carry out more with them, which must not go without an entry.
    const pressedAt = parameters.changeSetOf ? parameters.pressedAt : userPress.decidedAt;
    if (!checked) return this.begin(parameters, pressedAt);
    let begun: Handle | undefined;
    let isAborted = false;
    const completed = checked.then(async () => {
      if (isAborted) return;
      begun = this.begin(parameters, pressedAt);
      await begun.completed;
    });
    this.saves.follow(completed);
    const abort = () => {
      isAborted = true;
      begun?.abort();
    };
    return { abort, completed };
  }

  /** @param pressedAt When the user has asked for it, if entries may stay behind that replace what he can't know of. */
  private begin(parameters: SubmitParameters, pressedAt?: number): Required<Handle> {
    const { model, groups } = this;
    const { changeSetOf, storesPartOf } = parameters;
    const wanted = parameters.groupId ?? parameters.batchGroupId;
    if (wanted && !groups.isDeferred(wanted)) log.fatal(`${model} submitChanges: "${wanted}" is not a deferred group!`);
    // Who sorts the changes by documents also saves while the user is at work, and asks by himself.
    if (!changeSetOf) leftOfGroup.requireValues(model, wanted);
    const given = {
      success: whileAlive.call(model, parameters.success),
      error: whileAlive.call(model, parameters.error),
    };
    const callbacks = leftOfGroup.toldBy(model, wanted, given);
    if (storesPartOf) return this.sendInParts({ ...parameters, ...callbacks }, pressedAt, storesPartOf);
    return this.send({ ...parameters, ...callbacks }, pressedAt);
  }

  private sendInParts(
    parameters: SubmitParameters,
    pressedAt: number | undefined,
    storesPartOf: (key: string) => boolean,
  ): Required<Handle> {
    const { refusedParts, changes } = this;
    const { success, error, tell } = joinAnswers(parameters);
    const isMeant = (key: string) => storesPartOf(key) && parameters.changeSetOf?.(key) !== null;
    refusedParts.begin();
    const listKept = (key: string) => (storesPartOf(key) ? refusedParts.listKept(key) : []);
    let sent = this.send({ ...parameters, success, error }, pressedAt, () => true, listKept);
    let isAborted = false;
    const goOn = async (): Promise<void> => {
      await sent.completed;
      const parts = refusedParts.takeNext((key) => !isAborted && isMeant(key));
      if (!parts) return;
      const others = new Map(
        [...parts].map(([key, names]) => {
          const all = Object.keys(changes.records[key] ?? {});
          return [key, all.filter((name) => name !== "__metadata" && !names.includes(name))];
        }),
      );
      const alone = { ...parameters, success, error, changeSetOf: (key: string) => this.newestOwnerOf(key) };
      const isPart = (key: string) => parts.has(key);
      sent = this.send(alone, pressedAt, isPart, (key) => others.get(key) ?? []);
      await goOn();
    };
    const abort = () => {
      isAborted = true;
      sent.abort();
    };
    return { abort, completed: goOn().then(tell) };
  }

  /** What is to be created below a new entity can't go without that. */
  private newestOwnerOf(key: string): string {
    const created: Creation | undefined = this.store.get(key)?.__metadata?.created;
    const [holder] = created?.key.match(/^.+(?=\/)/) ?? [];
    return holder && this.store.get(holder)?.__metadata?.created ? this.newestOwnerOf(holder) : key;
  }

  /**
   * @param isOwn Whether an entity's changes are to go along.
   * @param listLeft Gives the members that stay behind nevertheless.
   */
  private send(
    parameters: SubmitParameters,
    pressedAt: number | undefined,
    isOwn: (key: string) => boolean = () => true,
    listLeft: (key: string) => string[] = () => [],
  ): Required<Handle> {
    const { model, changes, queue } = this;
    const { changeSetOf, documentOf } = parameters;
    const wanted = parameters.groupId ?? parameters.batchGroupId;
    const method = this.operations.updateMethod(parameters.merge);
    const askedAt = this.heart.tick();
    const { pressedAt: sortedAt = Number.POSITIVE_INFINITY } = parameters;
    const isMeant = ({ key, what, path, madeAt, group, found }: Change, late: readonly string[]) =>
      // Who sorts the changes has asked what stays behind.
      found?.wasSeenAt(sortedAt) !== false &&
      group !== undefined &&
      (madeAt < askedAt || late.includes(`/${key}/${path}`)) &&
      isOwn(key) &&
      (what === "deletion" || changeSetOf?.(key) !== null) &&
      !listLeft(key).includes(path.split("/")[0]);
    const takes = (change: Change) => isMeant(change, []);
    this.open.add(takes);
    let isAnswered = false;
    const tell =
      <Arguments extends unknown[]>(callback?: (...args: Arguments) => void) =>
      (...args: Arguments) => {
        isAnswered = true;
        callback?.(...args);
      };
    const [success, error] = [tell(parameters.success), tell(parameters.error)];
    let handles: Handle[] = [];
    let isAborted = false;
    const abort = () => {
      isAborted = true;
      for (const handle of handles) handle.abort();
    };

    const loaded = model.oMetadata.loaded();
    const found = changes.valuesFound;
    const completed = loaded.then(async () => {
      // What is queued while it waits goes with the next one.
      const queued = new Set(queue.listDeferred());
      const late = found ? await found : [];
      const isOfSave = (entry: QueuedRequest) =>
        queued.has(entry) && (entry.request.method === "GET" || isOwn(queue.keyOf(entry.request)));
      const groups = this.takeCalls(isOfSave, wanted);
      const entries = changes.listEntries(this.heart.changes.filter((change) => isMeant(change, late)));
      const edits = entries.filter(({ request }) => request.key);
      for (const entry of edits) {
        entry.request._updateMethod = method;
        entry.changeSetId = changeSetOf?.(entry.request.key as string) ?? entry.changeSetId;
      }
      queue.add(
        groups,
        entries.filter(({ groupId }) => this.groups.goesWith(groupId, wanted) && this.groups.isDeferred(groupId)),
      );
      for (const group of Object.values(groups)) this.sort(group, changeSetOf ? edits : [], documentOf);
      handles = queue.leave(groups, Object.keys(groups), success, error, pressedAt);
      if (isAborted) abort();
      await Promise.all(handles.map((handle) => handle.completed));
      if (!isAnswered)
        parameters.success?.({ __batchResponses: [] }, { statusCode: 204, statusText: "No Content", headers: {} });
    });
    const forget = () => this.open.delete(takes);
    completed.then(forget, forget);
    if (this.heart.changes.length || queue.listDeferred().length) this.saves.follow(completed);
    return { abort, completed: whileAlive.settle(model, completed) };
  }

  /** What the application has queued by itself. */
  private takeCalls(isMeant: (entry: QueuedRequest) => boolean, wanted?: string): Queues {
    const { deferred } = this.queue;
    const taken: Queues = {};
    for (const id of Object.keys(deferred).filter((one) => this.groups.goesWith(one, wanted))) {
      taken[id] = pick(deferred[id], isMeant);
      deferred[id] = pick(deferred[id], (entry) => !isMeant(entry));
      if (isEmpty(deferred[id])) delete deferred[id];
      if (isEmpty(taken[id])) delete taken[id];
    }
    return taken;
  }

  /** In the order in which users have begun them, and by documents. @param first Those that go ahead of all others. */
  private sort(group: GroupQueue, first: readonly QueuedRequest[], documentOf?: DocumentOf): void {
    const beganAt = ({ changes: [change] = [] }: QueuedRequest) => change?.madeAt ?? 0;
    const rankOf = (entry: QueuedRequest) => Number(!first.includes(entry));
    const all = Object.values(group.changes)
      .flat()
      .sort((one, other) => rankOf(one) - rankOf(other) || beganAt(one) - beganAt(other));
    group.changes = {};
    for (const entry of all) {
      const own = documentOf && this.documentAt(this.queue.keyOf(entry.request), documentOf);
      const id = String(own ?? entry.changeSetId);
      group.changes[id] ??= [];
      group.changes[id].push(entry);
    }
  }

  /** Nothing for what is no entity that we know. */
  private documentAt(key: string, documentOf: DocumentOf): string | undefined {
    const created: Creation | undefined = this.store.get(key)?.__metadata?.created;
    const [holder] = created?.key.match(/^.+(?=\/)/) ?? [];
    const place: Place = {};
    if (holder) this.model.getEntityByPath(`/${holder}`, undefined, place);
    // What is to be created below an entity belongs where that does.
    if (place.key) return this.documentAt(place.key, documentOf);
    const record: Values | undefined = this.store.get(key) && this.model.getProperty(`/${key}`);
    return record && nameDocument(record, key, documentOf);
  }

  /** Whether there are edits that no save has been asked for, or that the last one has left or waits for in vain. */
  hasUnsent(): boolean {
    const isSent = (change: Change) =>
      change.what === "call" ||
      (change.group === undefined ? change.state !== "refused" : [...this.open].some((takes) => takes(change)));
    return this.saves.areOverdue || !!this.changes.valuesFound || !this.heart.changes.every(isSent);
  }
}

function pick({ map, requests, changes }: GroupQueue, isMeant: (entry: QueuedRequest) => boolean): GroupQueue {
  const inMap = Object.entries(map).filter(([, entry]) => entry && isMeant(entry));
  const inSets = Object.entries(changes).map(([id, entries]) => [id, entries.filter(isMeant)] as const);
  return {
    map: Object.assign(Object.create(null), Object.fromEntries(inMap)),
    requests: requests.filter(isMeant),
    changes: Object.fromEntries(inSets.filter(([, entries]) => entries.length)),
  };
}

const isEmpty = ({ requests, changes }: GroupQueue): boolean => !requests.length && !Object.keys(changes).length;

/** Several requests have one outcome for who has asked for the save: once the last one has been answered. */
function joinAnswers({ success, error }: Pick<SubmitParameters, "success" | "error">) {
  const answers: Parameters<OnSuccess>[] = [];
  const failures: Parameters<OnError>[] = [];
  return {
    success: (...answer: Parameters<OnSuccess>) => void answers.push(answer),
    error: (...failure: Parameters<OnError>) => void failures.push(failure),
    tell(): void {
      const __batchResponses = answers.flatMap(([data]) => data.__batchResponses);
      const [, response] = answers.at(-1) ?? [];
      if (failures.length) error?.(...failures[0]);
      else if (response) success?.({ __batchResponses }, response);
    },
  };
}
