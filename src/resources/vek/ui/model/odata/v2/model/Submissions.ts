import userPress from "vek/ui/base/userPress";
import log from "vek.util.log";
import sentChanges from "../../../sentChanges";
import type { Values } from "../../../types";
import whileAlive from "../../../whileAlive";
import type { Handle } from "../../client/records";
import nameDocument, { type DocumentOf } from "../../nameDocument";
import is from "../../sync/is";
import type { Change } from "../../sync/types";
import Helper from "./Helper";
import joinAnswers from "./joinAnswers";
import leftOfGroup from "./leftOfGroup";
import type { CallParameters, QueuedRequest, Queues } from "./records";

export interface SubmitParameters extends Pick<CallParameters, "groupId" | "batchGroupId" | "success" | "error"> {
  merge?: boolean;
  /**
   * The change set in which an entity's edits travel, ahead of all that waits there. With null they stay for a later
   * submit, and with nothing in the change set that they are in.
   */
  changeSetOf?: (key: string) => string | null | undefined;
  /** When the user has asked for the save, by `performance.now()`, if that was before. */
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

interface Save extends SubmitParameters {
  signal: AbortSignal;
  askedAt: number;
  isLoose: boolean;
}

/** The saves that the application has asked for. */
export default class Submissions extends Helper {
  /** Of each that has not ended: what it takes along. */
  private readonly open = new Set<(change: Change) => boolean>();

  /** Sends what waits in one deferred group, or in all. The callbacks are for each `$batch`. */
  submitChanges({ batchGroupId, groupId = batchGroupId, ...others }: SubmitParameters = {}): Required<Handle> {
    const parameters = { ...others, groupId };
    const aborting = new AbortController();
    const checked = leftOfGroup.whenChecked(this.model, groupId);
    const completed = this.carryOut(parameters, aborting.signal, checked);
    if (checked || this.heart.changes.length || this.helpers.queue.listDeferred().length)
      sentChanges.follow(completed, this.model);
    return { abort: () => aborting.abort(), completed: whileAlive.settle(this.model, completed) };
  }

  private async carryOut(parameters: SubmitParameters, signal: AbortSignal, checked?: Promise<void>): Promise<void> {
    const { model } = this;
    const { changeSetOf, groupId: wanted, pressedAt: askedAt = userPress.decidedAt, storesPartOf } = parameters;
    if (checked) await checked;
    if (signal.aborted) return;
    if (wanted && !this.helpers.groups.isDeferred(wanted))
      log.fatal(`${model} submitChanges: "${wanted}" is not a deferred group!`);
    // Who sorts the changes by documents also saves while the user is at work, and asks by himself.
    if (!changeSetOf) leftOfGroup.requireValues(model, wanted);
    const callbacks = leftOfGroup.toldBy(model, wanted, this.callbacksOf(parameters));
    const save: Save = { ...parameters, ...callbacks, askedAt, isLoose: !!storesPartOf, signal };
    await (storesPartOf ? this.sendInParts(save, storesPartOf) : this.send(save));
  }

  private async sendInParts(save: Save, storesPartOf: (key: string) => boolean): Promise<void> {
    const { refusedParts } = this.helpers;
    const answers = joinAnswers(save);
    const isMeant = ([{ key }]: Change[]) =>
      !save.signal.aborted && storesPartOf(key) && save.changeSetOf?.(key) !== null;
    const isKept = (change: Change) => storesPartOf(change.key) && refusedParts.kept.has(change);
    let failed = await this.send({ ...save, ...answers }, (change) => !isKept(change));
    const alone = { ...save, ...answers, changeSetOf: (key: string) => key };
    for (let left = refusedParts.divide(failed).filter(isMeant); left.length; ) {
      // Of each entity, one at a time.
      const next = new Map(left.toReversed().map((part) => [part[0].key, part]));
      failed = await this.send(alone, (change) => !!next.get(change.key)?.includes(change));
      const others = left.filter((part) => next.get(part[0].key) !== part);
      left = [...others, ...refusedParts.divide(failed)].filter(isMeant);
    }
    answers.tell(answers.refusals[0]);
  }

  /**
   * @param takes Whether a change goes along.
   * @returns What has failed of it.
   */
  private async send(save: Save, takes: (change: Change) => boolean = () => true): Promise<Change[]> {
    const { model, changes, groups, queue } = this.helpers;
    const { changeSetOf, groupId: wanted, signal } = save;
    const askedAt = this.heart.tick();
    const isMeant = (change: Change) =>
      groups.isDeferred(change.group) &&
      groups.goesWith(change.group, wanted) &&
      change.madeAt < askedAt &&
      (is.deletion(change) || changeSetOf?.(change.key) !== null) &&
      takes(change);
    this.open.add(isMeant);
    try {
      const found = this.helpers.withoutValue.found;
      await model.oMetadata.loaded();
      // What is queued while it waits goes with the next one.
      const queued = new Set(queue.listDeferred());
      if (found) await found;
      const calls = queue.take(
        (entry) => queued.has(entry) && groups.goesWith(entry.groupId, wanted) && (entry.changes ?? []).every(takes),
      );
      const meant = this.heart.changes.filter(isMeant);
      const sent = [...calls.flatMap((entry) => entry.changes ?? []), ...meant];
      const failures = new Map(sent.map((change) => [change, change.failure]));
      const queues = this.arrange(save, [...calls, ...changes.listEntries(meant)]);
      const handles = queue.leave(queues, Object.keys(queues), save);
      if (!handles.length) joinAnswers(save).tell();
      const abort = () => {
        for (const handle of handles) handle.abort();
      };
      signal.addEventListener("abort", abort);
      if (signal.aborted) abort();
      await Promise.all(handles.map((handle) => handle.completed));
      return sent.filter((change) => change.failure !== failures.get(change));
    } finally {
      this.open.delete(isMeant);
    }
  }

  /** In the order in which users have begun them. What the application sorts into change sets goes ahead of all others. */
  private arrange({ changeSetOf, documentOf, merge }: Save, entries: QueuedRequest[]): Queues {
    const edits = new Set(entries.filter(({ changes }) => changes && is.ofRecord(changes[0])));
    for (const entry of edits) {
      entry.request._updateMethod = this.helpers.operations.updateMethod(merge);
      entry.changeSetId = changeSetOf?.(entry.request.key as string) ?? entry.changeSetId;
    }
    const rankOf = (entry: QueuedRequest) => Number(!changeSetOf || !edits.has(entry));
    const beganAt = ({ changes: [change] = [] }: QueuedRequest) => change?.madeAt ?? 0;
    entries.sort((one, other) => rankOf(one) - rankOf(other) || beganAt(one) - beganAt(other));
    for (const entry of documentOf ? entries : []) {
      const { key = this.endpoint.changedBy(entry.request)[0] } = entry.request;
      entry.changeSetId = this.documentAt(key, documentOf as DocumentOf) ?? entry.changeSetId;
    }
    const queues: Queues = {};
    this.helpers.queue.add(queues, entries);
    return queues;
  }

  /** Nothing for what is no entity that we know. */
  private documentAt(key: string, documentOf: DocumentOf): string | undefined {
    const holder = this.store.holderOf(key);
    // What is to be created below an entity belongs where that does.
    if (holder && this.store.get(holder)) return this.documentAt(holder, documentOf);
    const record: Values | undefined = this.store.get(key) && this.model.getProperty(`/${key}`);
    return record && nameDocument(record, key, documentOf);
  }

  /** Whether there are edits that no save has been asked for, or that the last one has left. */
  _hasUnsentChanges(): boolean {
    const isSent = (change: Change) =>
      change.what === "call" ||
      (change.group === undefined ? change.state !== "refused" : [...this.open].some((isOpen) => isOpen(change)));
    return !!this.helpers.withoutValue.found || !this.heart.changes.every(isSent);
  }
}
