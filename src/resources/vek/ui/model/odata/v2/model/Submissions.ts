import userPress from "vek/ui/base/userPress";
import log from "vek.util.log";
import type { Values } from "../../../types";
import whileAlive from "../../../whileAlive";
import type { Handle, RequestError } from "../../client/records";
import nameDocument, { type DocumentOf } from "../../nameDocument";
import type ODataModel from "../ODataModel";
import type Conflicts from "./Conflicts";
import type Creations from "./Creations";
import type Deletions from "./Deletions";
import type EditTurns from "./EditTurns";
import type EntityStore from "./EntityStore";
import type Groups from "./Groups";
import type LostCreations from "./LostCreations";
import leftOfGroup from "./leftOfGroup";
import type Operations from "./Operations";
import type PendingChanges from "./PendingChanges";
import type RefusedParts from "./RefusedParts";
import type RequestQueue from "./RequestQueue";
import type { CallParameters, Creation, Entity, OnError, OnSuccess, Place, QueuedRequest } from "./records";
import type Saves from "./Saves";
import Submission from "./Submission";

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

/** The saves that the application has asked for. Each waits for what would have it refused, or leave something out. */
export default class Submissions {
  /** Those that have not ended, with the group that each is for. */
  private readonly open = new Map<Submission, string | undefined>();

  constructor(
    private readonly model: ODataModel,
    private readonly changes: PendingChanges,
    private readonly store: EntityStore,
    private readonly groups: Groups,
    private readonly queue: RequestQueue,
    private readonly operations: Operations,
    private readonly editTurns: EditTurns,
    private readonly conflicts: Conflicts,
    private readonly lostCreations: LostCreations,
    private readonly creations: Creations,
    private readonly deletions: Deletions,
    private readonly saves: Saves,
    private readonly refusedParts: RefusedParts,
  ) {}

  /** Sends what waits in one deferred group, or in all. The callbacks are for each `$batch`. */
  submit(parameters: SubmitParameters = {}): Required<Handle> {
    const { abort, completed } = this.beginOnceChecked(parameters);
    const told = completed.then(() => this.conflicts.losses);
    return { abort, completed: whileAlive.settle(this.model, told) };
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
    const { changeSetOf, documentOf, storesPartOf } = parameters;
    const wanted = parameters.groupId ?? parameters.batchGroupId;
    if (wanted && !groups.isDeferred(wanted)) log.fatal(`${model} submitChanges: "${wanted}" is not a deferred group!`);
    // Who sorts the changes by documents also saves while the user is at work, and asks by himself.
    if (!changeSetOf) leftOfGroup.requireValues(model, wanted);
    const given = {
      success: whileAlive.call(model, parameters.success),
      error: whileAlive.call(model, parameters.error),
    };
    const callbacks = leftOfGroup.toldBy(model, wanted, given, pressedAt);
    if (storesPartOf) return this.sendInParts({ ...parameters, ...callbacks }, pressedAt, storesPartOf);
    const busy = documentOf ? this.listBusy(documentOf) : [];
    if (!documentOf || !busy.length) return this.send({ ...parameters, ...callbacks }, pressedAt, () => true);

    // What has to wait for an earlier answer, which may never come, holds up no other document.
    const { success, error, tell } = joinAnswers(callbacks);
    const handles = [undefined, ...busy].map((name) =>
      this.send({ ...parameters, success, error }, pressedAt, (key) => {
        const own = this.documentAt(key, documentOf);
        return name === undefined ? !busy.includes(own) : own === name;
      }),
    );
    return {
      abort: () => {
        for (const handle of handles) handle.abort();
      },
      completed: Promise.all(handles.map(({ completed }) => completed)).then(tell),
    };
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

  /** The documents of which changes are still unanswered, or wait for an answer, and others are to be saved. */
  private listBusy(documentOf: DocumentOf): (string | undefined)[] {
    const saved = [...this.open.keys()].flatMap((submission) => (submission.hasWaited ? submission.openKeys : []));
    const changed = [...this.editTurns.changedKeys, ...saved];
    const underWay = new Set(changed.map((key) => this.documentAt(key, documentOf)));
    const waiting = [...Object.keys(this.changes.records), ...this.deletions.keys];
    return [...new Set(waiting.map((key) => this.documentAt(key, documentOf)))].filter(
      (name) => name !== undefined && underWay.has(name),
    );
  }

  /**
   * @param isOwn Whether an entity's changes are to go along.
   * @param listLeft Gives the members that stay behind nevertheless.
   */
  private send(
    parameters: SubmitParameters,
    pressedAt: number | undefined,
    isOwn: (key: string) => boolean,
    listLeft: (key: string) => string[] = () => [],
  ): Required<Handle> {
    const { model, changes, groups, queue } = this;
    const { changeSetOf, documentOf, error } = parameters;
    const wanted = parameters.groupId ?? parameters.batchGroupId;
    const method = this.operations.updateMethod(parameters.merge);
    const isMeant = (key: string) => changeSetOf?.(key) !== null && isOwn(key);
    let conflict: RequestError | undefined;
    const listHeldBack = (key: string) => {
      const untold = this.conflicts.told.since(key, pressedAt);
      conflict ??= untold;
      if (untold) return Object.keys(changes.records[key] ?? {});
      return [...changes.unseen.listHeldBack(key, pressedAt), ...listLeft(key)];
    };
    const success: SubmitParameters["success"] = (data, response) => {
      if (conflict) error?.({ ...conflict, rest: { data, response } });
      else parameters.success?.(data, response);
    };
    const asked = new Submission(changes.records, this.deletions.claim(isOwn, wanted), queue, isMeant, listHeldBack);
    const isLater = (entry: QueuedRequest) => asked.isLater(entry) || !isOwn(queue.keyOf(entry.request));
    let handles: Handle[] = [];
    let isAborted = false;
    const abort = () => {
      isAborted = true;
      for (const handle of handles) handle.abort();
    };

    const completed = this.awaitTurn(asked).then(async () => {
      // Of those that have waited for the same answer, an earlier one has just left. Whoever finds none leaves at once.
      while (asked.hasWaited && this.editTurns.rivalsOf(asked.openKeys).length) await this.awaitEarlier(asked);
      const underWay: string[] = [];
      // A change that has failed before has lost its place, and is older than all that has been queued since.
      const retried = new Set<string | undefined>();
      const hasRefused = asked.deletions.some(({ isRefused }) => isRefused);
      const repeated = hasRefused ? await this.deletions.repeat(asked.deletions) : [];
      for (const [key, change] of asked.takeChanges()) {
        const { groupId } = groups.of(key);
        if (!groups.goesWith(groupId, wanted) || !groups.isDeferred(groupId) || !this.store.get(key)) continue;
        if (changes.queued.isBeingCreated(key)) underWay.push(key);
        if (!queue.holds(key, groupId)) retried.add(key);
        changes.queued.push(key, model._processChange(key, change, method));
        this.renewEarlier(asked, key, change);
      }
      queue.putFirst((request) => retried.has(request.key) || repeated.includes(request));
      if (changeSetOf) queue.regroup(({ request: { key } }) => (asked.takes(key) ? changeSetOf(key) : undefined));
      if (documentOf)
        queue.regroup((entry, key) => (isLater(entry) ? undefined : this.documentAt(key, documentOf)), wanted);
      handles = queue.submit(isLater, wanted, success, error);
      if (isAborted) abort();
      await Promise.all(handles.map((handle) => handle.completed));
      if (handles.length) return;
      const failure = await this.creations.failureOf(underWay);
      if (failure) error?.(failure);
      else success?.({ __batchResponses: [] }, { statusCode: 204, statusText: "No Content", headers: {} });
    });
    const forget = () => this.open.delete(asked);
    this.open.set(asked, wanted);
    completed.then(forget, forget);
    if (asked.keys.length || asked.deletions.length || queue.listDeferred().length) this.saves.follow(completed);
    return { abort, completed: whileAlive.settle(model, completed) };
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

  private awaitTurn(asked: Submission): Promise<unknown> {
    const loaded = this.model.oMetadata.loaded();
    this.changes.readEdited();
    const edited = this.changes.valuesFound;
    const lost = asked.keys.filter((key) => this.lostCreations.has(key));
    if (!edited && !lost.length && !this.listEarlier(asked).length) return loaded;
    return loaded.then(async () => {
      asked.close();
      for (const path of (await edited) ?? []) {
        const place: Place = {};
        this.model.getEntityByPath(path, undefined, place);
        asked.add(place);
      }
      await this.awaitEarlier(asked, () =>
        lost.map(async (key) => asked.move(key, await this.lostCreations.find(key))),
      );
    });
  }

  private async awaitEarlier(asked: Submission, listOthers: () => Promise<void>[] = () => []): Promise<void> {
    // An order gets another ETag by the deletion of its item.
    await Promise.all(this.editTurns.rivalsOf(asked.openKeys));
    await Promise.all([...this.listEarlier(asked), ...listOthers()]);
  }

  private listEarlier(asked: Submission): Promise<unknown>[] {
    const { openKeys: keys, deletions } = asked;
    // The edits of an entity that is gone by then would take the others down.
    const deleted = deletions.map(({ key }) => key);
    return [
      ...this.editTurns.rivalsOf(keys),
      // A deletion's ETag is looked after when it leaves.
      ...this.conflicts.resolve([...keys, ...deleted.filter((key) => !this.conflicts.hasOldETag(key))]),
      ...deletions.flatMap(({ created }) => created ?? []),
    ];
  }

  /** A save that still waits, though it was asked for before, must not put back what this one replaces. */
  private renewEarlier(asked: Submission, key: string, change: Entity): void {
    for (const earlier of this.open.keys()) {
      if (earlier === asked) return;
      earlier.renew(key, change);
    }
  }

  /** Whether there are edits that no save has been asked for, or that the last one has left or waits for in vain. */
  hasUnsent(): boolean {
    const { changes, deletions } = this;
    return (
      this.saves.areOverdue ||
      Boolean(changes.valuesFound) ||
      deletions.hasUnsent() ||
      Object.keys(changes.records).some((key) => !this.isSent(key))
    );
  }

  private isSent(key: string): boolean {
    const { groupId } = this.groups.of(key);
    if (!this.groups.isDeferred(groupId)) return this.model.isLaundering(`/${key}`) || this.queue.holds(key, groupId);
    const isAsked = ([submission, wanted]: [Submission, string | undefined]) =>
      this.groups.goesWith(groupId, wanted) && submission.holds(key, this.changes.records[key]);
    return [...this.open].some(isAsked);
  }
}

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
