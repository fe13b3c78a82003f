import unfinished from "vek/ui/base/unfinished";
import Message from "vek/ui/core/message/Message";
import Filter from "../../../Filter";
import type { RequestError } from "../../client/records";
import wordLoss from "../../messages/wordLoss";
import type ODataModel from "../ODataModel";
import describeEntries from "./describeEntries";
import type Endpoint from "./Endpoint";
import hasValue from "./hasValue";
import namePlace from "./namePlace";
import OwnConflicts from "./OwnConflicts";
import type Owners from "./Owners";
import type { Entity, Request } from "./records";
import seenETagOf from "./seenETagOf";
import ToldConflicts from "./ToldConflicts";

/** Otherwise nobody knows what has become of the request. */
const isRefusal = ({ statusCode = 0 }: RequestError) => Number(statusCode) >= 400 && Number(statusCode) < 500;

/** Whether somebody else has changed or deleted the entity. */
const isOutdated = ({ statusCode, isOfBatch }: RequestError) =>
  !isOfBatch && [404, 410, 412, 428].includes(Number(statusCode));

/**
 * Edits that were refused since somebody else has changed or deleted their entity. It is read again, so that the next
 * save goes with its new ETag. What is gone would have all saves of its change set refused, and loses its edit.
 *
 * A save that has ended without the service's word may have been carried out, and the new ETag would pass for somebody
 * else's change. So the entity is read before the next save.
 */
export default class Conflicts {
  /** By key: the reads under way, each of which tells whether the entity is gone. */
  private readonly reads = new Map<string, Promise<boolean>>();
  /** By key: what was refused, as the user has been told. */
  private readonly refused = new Map<string, Request>();
  readonly told = new ToldConflicts();
  /** By key: what was sent and got no word. */
  private readonly lost = new Map<string, Request[]>();
  private readonly ownConflicts: OwnConflicts;
  /** Ends when the user can be told what he has lost with the entities that were found to be gone. */
  losses: Promise<unknown> = Promise.resolve();

  /**
   * @param isUnwanted Whether the user has deleted the entity, too.
   * @param onGone Takes the entity out of the model, with its edit.
   */
  constructor(
    private readonly model: ODataModel,
    private readonly isUnwanted: (key: string) => boolean,
    private readonly onGone: (key: string) => void,
    owners: Owners,
    endpoint: Endpoint,
  ) {
    this.ownConflicts = new OwnConflicts(owners, endpoint);
  }

  /** Of a change set it may be another entity that is gone. */
  static saysGone({ isOfBatch, statusCode }: RequestError): boolean {
    return !isOfBatch && [404, 410].includes(Number(statusCode));
  }

  /** For saves of these entities, which would run into conflicts before these are resolved. */
  resolve(keys: string[]): Promise<unknown>[] {
    for (const key of keys) if (this.lost.has(key)) this.read(key);
    return [...this.reads.values()];
  }

  /** Whether nobody knows what the service has of the entity: an edit may have been carried out. */
  hasLost(key: string): boolean {
    return Boolean(this.lost.get(key)?.length);
  }

  /** The answer to a refused change set doesn't tell whose entity is meant, so this is called for each. */
  examine(request: Request, failure: RequestError): void {
    const { key = "", data } = request;
    const [stored, change] = [this.model.oData[key], this.model.mChangedEntities[key]];
    const isGivenUp = !change && !!data && !!stored && !stored.__metadata?.created;
    if (change && !change.__metadata?.created) {
      this.follow(key, request, failure);
    } else if (isGivenUp && !isRefusal(failure)) {
      this.follow(key, request, failure);
      this.reveal(key);
    } else {
      this.followCall(request, failure);
    }
  }

  /** The user has given up what he had entered. The service may have it all the same, and then he has to see that. */
  reveal(key: string): void {
    if (this.hasLost(key)) this.read(key);
  }

  /** An action or a deletion can be tried again once its entity has been read. It may have been carried out. */
  private followCall(request: Request, failure: RequestError): void {
    const { endpoint } = this.model._oHelpers;
    const called = request.method === "DELETE" ? endpoint.pathOf(request).slice(1) : endpoint.calledBy(request);
    if (!called || !this.model.oData[called]) return;
    const isWithoutWord = !isRefusal(failure);
    if (isWithoutWord) this.noteOldETag(called);
    // What the user has entered stays on show until he tries again: nobody else has taken it away.
    const isEdited = called in this.model.mChangedEntities;
    if ((isWithoutWord && !isEdited) || isOutdated(failure)) this.read(called);
  }

  /** The service has taken an edit. What was sent before with the same ETag can't have been carried out. */
  noteStored(key: string): void {
    this.lost.delete(key);
  }

  /** The service has stored an edit, and has not told the entity's new ETag. */
  noteOldETag(key: string): void {
    if (!this.lost.has(key)) this.lost.set(key, []);
  }

  /** Whether it has stored one since, and nobody has told that either. */
  hasOldETag(key: string): boolean {
    return this.lost.get(key)?.length === 0;
  }

  /** The entity has been read. */
  noteETag(key: string): void {
    if (this.lost.get(key)?.length === 0) this.lost.delete(key);
  }

  /** After an entity's edit or deletion has failed. */
  follow(key: string, request: Request, failure: RequestError): void {
    if (!isRefusal(failure)) {
      if (request.data || request.method === "DELETE") this.lost.set(key, [...(this.lost.get(key) ?? []), request]);
    } else if (isOutdated(failure)) {
      this.refused.set(key, request);
      this.told.note(key, failure);
      // Otherwise something is missing, such as what a new entity refers to.
      if (Number(failure.statusCode) === 412) this.ownConflicts.suspect(request);
      const read = this.read(key);
      if (Conflicts.saysGone(failure)) this.losses = Promise.all([this.losses, read]);
    }
  }

  /** Gives whether the entity is gone. Then it leaves the model. */
  read(key: string): Promise<boolean> {
    const known = this.reads.get(key);
    if (known) return known;
    const read = new Promise<boolean>((resolve) => {
      const success = (entity: Entity) => {
        this.settle(key, entity);
        resolve(false);
      };
      const error = (failure: RequestError) => {
        const isGone = Conflicts.saysGone(failure);
        if (isGone) this.giveUp(key);
        else if (this.hasLost(key) && !this.model.mChangedEntities[key]) this.revealLater(key, failure);
        // What others enter until it can be read is not what the user has been told of.
        this.refused.delete(key);
        resolve(isGone);
      };
      this.model.read(`/${key}`, { success, error, isForSave: true });
    });
    this.reads.set(key, read);
    read.then(() => this.reads.delete(key));
    return read;
  }

  private revealLater(key: string, { statusCode = 0 }: RequestError): void {
    this.model._oHelpers.unanswered.note(this.lost.get(key) as Request[], statusCode, () => this.reveal(key));
  }

  /**
   * An entity has been deleted, to which these belonged. They may have gone with it, and then nobody misses the user's edits.
   * A filter asks for each, since the failure of an address would be told.
   */
  followOwner(keys: string[]): void {
    for (const key of keys) {
      const entity: Entity = this.model.oData[key] ?? {};
      const names =
        this.model.oMetadata._getEntityTypeByPath(`/${key}`)?.key?.propertyRef.map(({ name }) => name) ?? [];
      if (this.reads.has(key) || !names.length) continue;
      const filters = names.map((name) => new Filter(name, "EQ", entity[name]));
      const read = new Promise<boolean>((resolve) => {
        const success = ({ results }: { results: unknown[] }) => {
          if (!results.length) this.onGone(key);
          resolve(!results.length);
        };
        this.model.read(`/${key.split("(")[0]}`, { filters, success, error: () => resolve(false), isForSave: true });
      });
      this.reads.set(key, read);
      read.then(() => this.reads.delete(key));
    }
  }

  private settle(key: string, entity: Entity): void {
    const attempts = this.lost.get(key) ?? [];
    this.lost.delete(key);
    const isStored = ({ data }: Request) =>
      !!data &&
      Object.entries(data).every(
        ([name, value]) => name === "__metadata" || hasValue(this.model.oMetadata, entity, name, value),
      );
    const refused = this.refused.get(key);
    const refusedETag = refused && seenETagOf(refused);
    const isOwn = !!refusedETag && refusedETag === entity.__metadata.etag;
    if (refused) this.ownConflicts.judge(refused, isOwn);
    if (isOwn) this.told.noteUnchanged(key);
    const eTag = attempts[0] && seenETagOf(attempts[0]);
    const own = attempts.findLast(isStored);
    const { changes } = this.model._oHelpers;
    const hidesOthers = own
      ? changes.hideOthersBeside(key, Object.keys(own.data))
      : this.isUnwanted(key) || changes.hideOthers(key);
    if (eTag && hidesOthers) {
      // Somebody else has changed it instead, or since, and the user has not seen that, as the next save shall tell.
      for (const record of [this.model.oData[key], this.model.mChangedEntities[key]])
        if (record) record.__metadata.etag = eTag;
    } else if (hidesOthers && !refused && attempts.length) changes.keepOthers(key);
    else if ((attempts.length || refused) && changes.goOn(key, attempts.length > 0)) this.refused.delete(key);
  }

  private giveUp(key: string): void {
    const refused = this.refused.get(key);
    if (refused) this.ownConflicts.judge(refused, false);
    this.lost.delete(key);
    this.refused.delete(key);
    // What is just being typed there is lost, too, and is to be told.
    for (const binding of [...this.model.aBindings])
      if (binding._getResolvedPath()?.startsWith(`/${key}/`)) unfinished.leaveValue(binding);
    const change: Entity | undefined = this.model.mChangedEntities[key];
    const isUnwanted = this.isUnwanted(key);
    // An action has failed for good, as its message goes on telling.
    if (change || isUnwanted) this.model.oMessageParser?._forgetEntity?.(key);
    if (change && !isUnwanted) {
      const name = namePlace(this.model, key);
      const lost = describeEntries(this.model, key, change) + (name && ` (${name})`);
      const message = wordLoss(key, lost);
      const info = { message, processor: this.model, type: "Error", persistent: true };
      vek.ui.getCore().getMessageManager().addMessages(new Message(info));
    }
    this.onGone(key);
  }
}
