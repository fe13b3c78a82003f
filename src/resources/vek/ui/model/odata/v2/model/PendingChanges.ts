import unfinished from "vek/ui/base/unfinished";
import log from "vek.util.log";
import script from "vek.util.script";
import type { MaybeContext, Value } from "../../../types";
import type { RequestError } from "../../client/records";
import type ODataModel from "../ODataModel";
import type Conflicts from "./Conflicts";
import type Creations from "./Creations";
import type Deletions from "./Deletions";
import Drafts from "./Drafts";
import EditBases from "./EditBases";
import EditsWithoutValue from "./EditsWithoutValue";
import type EntityStore from "./EntityStore";
import type Groups from "./Groups";
import type LostCreations from "./LostCreations";
import type Operations from "./Operations";
import QueuedChanges from "./QueuedChanges";
import type RequestQueue from "./RequestQueue";
import type { Entity, Place } from "./records";
import type Saves from "./Saves";
import UnseenEntries from "./UnseenEntries";

/** What the service had of a property, and with which ETag an edit of that may go. */
export interface Version {
  /** Nobody could see it yet. */
  isUnread?: boolean;
  /** Missing where the service names it in a header alone. */
  etag?: string;
  value: Value;
}

/** Edits and new entities that the service has not confirmed. They lie beside the store, which stays as it was read. */
export default class PendingChanges {
  /** By key: the changed members, and a copy of the entity's `__metadata`. */
  readonly records: Record<string, Entity> = Object.create(null);
  readonly unseen: UnseenEntries;
  readonly queued: QueuedChanges;
  readonly drafts: Drafts;
  private readonly bases: EditBases;
  private readonly withoutValue = new EditsWithoutValue();

  constructor(
    private readonly model: ODataModel,
    private readonly store: EntityStore,
    private readonly groups: Groups,
    private readonly queue: RequestQueue,
    operations: Operations,
    private readonly conflicts: Conflicts,
    private readonly lostCreations: LostCreations,
    creations: Creations,
    private readonly deletions: Deletions,
    saves: Saves,
  ) {
    this.bases = new EditBases(model);
    this.unseen = new UnseenEntries(model);
    this.queued = new QueuedChanges(model, this, store, groups, queue, conflicts, lostCreations, creations, saves);
    this.drafts = new Drafts(model, this, store, operations);
  }

  /** What was entered is pending also while its value is being found out. */
  exist(): boolean {
    return !script.isEmptyObject(this.records) || this.deletions.exist() || this.withoutValue.hasUnknown;
  }

  /** False if the path is not that of a loaded entity's property. */
  edit(path: string, value: Value, context?: MaybeContext, async?: boolean): boolean {
    const { model } = this;
    const place: Place = {};
    const entity = model.getEntityByPath(path, context, place);
    const { key = "", propertyPath } = place;
    const steps = propertyPath?.split("/") ?? [];
    if (!entity) return this.editUnread(model.resolve(path, context), value, async);
    if (!propertyPath || steps.includes("__proto__") || this.lostCreations.isStored(key)) return false;

    this.records[key] ??= { __metadata: { ...entity.__metadata } };
    const change = this.records[key];
    const isAnew = this.groups.leavesByItself(key);
    if (isAnew) model._oHelpers.refusedEntries.forgetAt(`/${key}/${steps[0]}`);
    if (isAnew || !(steps[0] in change)) this.unseen.forget(change, steps[0]);
    this.bases.note(change, steps[0], this.store.get(key)?.[steps[0]]);
    const holder = steps.slice(0, -1).reduce((record, step) => {
      if (!script.isPlainObject(record[step])) record[step] = {};
      return record[step];
    }, change);
    holder[steps.at(-1) as string] = script.deepCopy(value);

    // A new entity is stored with its first values, yet all of it is still to be sent.
    const isUndone =
      !model._isCreatedEntity(entity) &&
      !model.isLaundering(`/${key}`) &&
      !this.conflicts.hasLost(key) &&
      script.equal(value, model.getOriginalProperty(`/${key}/${propertyPath}`));
    if (isUndone) {
      dropEqual(change, entity);
      model._oHelpers.refusedEntries.forgetAt(`/${key}/${steps[0]}`);
    }
    if (isEmpty(change)) {
      this.discard(key);
    } else {
      this.queued.add(key, change);
    }
    model.oMessageParser?._forgetSettled?.();
    this.tellOfEdit(key, async);
    return true;
  }

  versionAt(path: string): Version | undefined {
    const place: Place = {};
    const entity = this.model.getEntityByPath(path, undefined, place);
    const { key = "", propertyPath = "" } = place;
    const etag: string | undefined = (this.records[key] ?? entity)?.__metadata?.etag;
    if (!propertyPath || !entity) return this.isUnread(path) ? { isUnread: true, value: undefined } : undefined;
    const value = script.deepCopy(entity[propertyPath.split("/")[0]]);
    return { etag, value, isUnread: this.isUnread(path) };
  }

  /** Whether a value has yet to come, and users can't see it. */
  isUnread(path: string): boolean {
    const [, key] = path.split("/");
    return this.model.getOriginalProperty(path) === undefined && !this.model._isCreatedEntity(this.store.get(key));
  }

  /** A user has made an edit. @param write Writes a value as his field would show it. */
  noteEntry(path: string, write: (value: Value) => string | undefined): void {
    const [, key, ...steps] = (this.store.placeOf(path) ?? path).split("/");
    const change = this.records[key];
    if (change && steps[0] in change) this.unseen.noteWriter(change, steps.join("/"), write);
  }

  /**
   * An edit has been made at the place of a value that its user could not see.
   * @param write Writes a value as he would see it.
   */
  noteUnseen(path: string, write: (value: Value) => string | undefined): void {
    const [, key, ...steps] = (this.store.placeOf(path) ?? path).split("/");
    const [stored, change] = [this.store.get(key), this.records[key]];
    if (!change || !(steps[0] in change)) return;
    this.unseen.note(change, steps.join("/"), write);
    if (stored?.[steps[0]] !== undefined) this.unseen.find(key, stored);
    else if (stored) this.awaitRead(key, steps);
  }

  /** A list may know the entity, but not this value, which a form is reading. */
  private awaitRead(key: string, steps: string[]): void {
    const read = this.model._oHelpers.assembled.endOfRead(`/${key}`);
    const take = () => {
      if (this.groups.leavesByItself(key)) this.queued.addAgain(key, this.records[key]);
      return [];
    };
    if (read) this.withoutValue.add(["", key, ...steps].join("/"), read, take);
  }

  /** The user had begun an edit before somebody else's value came, and has not seen that. */
  beganAt(path: string, { etag, value }: Version): void {
    const place: Place = {};
    const entity = this.model.getEntityByPath(path, undefined, place);
    const change = this.records[place.key ?? ""];
    const [name] = place.propertyPath?.split("/") ?? [""];
    if (!entity || !change || !(name in change)) return;
    this.bases.set(change, name, value);
    if (this.bases.hides(change, entity)) change.__metadata.etag = etag;
  }

  /** An entity that has yet to be read takes the edit when it has come. */
  private editUnread(path: string | undefined, value: Value, async?: boolean): boolean {
    const [, key, name, ...below] = path?.split("/") ?? [];
    const read = name && !below.length && this.model._oHelpers.assembled.endOfRead(`/${key}`);
    if (!read || name === "__proto__") return false;
    this.records[key] ??= { __metadata: {} };
    this.records[key][name] = script.deepCopy(value);
    this.withoutValue.add(`/${key}/${name}`, read, () => {
      // Otherwise `takeRead` has seen to it, or will once somebody has answered.
      if (!this.store.get(key) && !this.model._oHelpers.assembled.failureAt(`/${key}`)) this.discard(key);
      return [];
    });
    this.tellOfEdit(key, async);
    return true;
  }

  /** For a save, which waits for that: asks once more for the entities that nobody could read so far. */
  readEdited(): void {
    for (const [key, change] of this.listUnread()) {
      for (const name of membersOf(change)) this.editUnread(`/${key}/${name}`, change[name]);
    }
    for (const [key, steps] of this.unseen.listUnread()) if (this.store.get(key)) this.awaitRead(key, steps);
  }

  /** Why some edits of a group, or of all that wait, can't be sent for now. */
  failureOfUnread(groupId?: string): RequestError | undefined {
    const isMeant = ([key]: [string, Entity]) => this.groups.goesWith(this.groups.of(key).groupId, groupId);
    const failures = this.listUnread().filter(isMeant);
    return failures.flatMap(([key]) => this.model._oHelpers.assembled.failureAt(`/${key}`) ?? [])[0];
  }

  private listUnread(): [key: string, change: Entity][] {
    return Object.entries(this.records).filter(([key]) => !this.store.get(key));
  }

  /** Those who read the entity hear of it at once, and all others once after a burst of edits. */
  private tellOfEdit(key: string, async?: boolean): void {
    if (!async) this.model._checkReaders([key], { [key]: true });
    this.model.checkUpdate(false, true, { [key]: true });
  }

  /**
   * Submits wait for the value.
   * @param take Makes it an edit; not called if the changes are discarded before. It gives the paths of others.
   */
  editLater(path: string, value: Promise<Value>, take: (value: Value) => readonly string[]): void {
    this.withoutValue.add(path, value, take, true);
  }

  /** Once the values that are being found out have become edits, or were none: the paths of their properties. */
  get valuesFound(): Promise<string[]> | undefined {
    return this.withoutValue.ended;
  }

  /** The entity is gone, and with it what was still being found out for it. */
  giveUpLate(key: string): void {
    this.withoutValue.giveUp(`/${key}`);
  }

  /** Discards the changes of the given entities and properties, or all. */
  reset(paths?: string[]): void {
    const addresses = paths?.map((path) => this.addressOf(path));
    const givenUp = addresses?.flatMap((address) => [address, ...this.drafts.goingWith(address)]);
    const concerns = (path: string, context?: MaybeContext) => {
      if (!givenUp) return true;
      const address = this.addressOf(path, context);
      return givenUp.some((one) => `${address}/`.startsWith(`${one}/`));
    };
    // Half-typed text that was entered later would have a new entity created after all, and an early choice would come back.
    for (const binding of this.model.aBindings) {
      const context = binding.getContext();
      if (!concerns(binding.getPath(), context)) continue;
      if ("_oEarly" in binding) binding._oEarly = undefined;
      if (isDraft(context)) unfinished.leaveValue(binding);
    }
    for (const path of paths ?? [""]) this.withoutValue.giveUp(path);
    if (!paths) this.deletions.discard();
    for (const path of paths ?? Object.keys(this.records).map((key) => `/${key}`)) {
      const place: Place = {};
      this.model.getEntityByPath(path, undefined, place);
      const { key = path.slice(1), propertyPath } = place;
      const change = this.records[key];
      const isRestored = !propertyPath && this.deletions.discard(key);
      if (!change) {
        if (isRestored) continue;
        log.warning(`${this.model} - resetChanges: ${path} is not changed`);
        continue;
      }
      if (propertyPath) dropMember(change, propertyPath.split("/"));
      if (!propertyPath || isEmpty(change)) {
        this.discard(key);
        this.conflicts.reveal(key);
      } else if (this.groups.leavesByItself(key)) this.queued.rebuild(key);
    }
    this.model.oMessageParser?._forgetSettled?.();
    this.model.checkUpdate();
    this.model._reportDiscard(concerns);
  }

  /** By the entity's key, whatever way the path takes. */
  private addressOf(path: string, context?: MaybeContext): string {
    const place: Place = {};
    this.model.getEntityByPath(path, context, place);
    return place.key ? [place.key, place.propertyPath].filter(Boolean).join("/") : path.slice(1);
  }

  /** The service has stored these members as they were sent. Drops the changes that it confirms. */
  confirm(key: string, members: Entity): void {
    const [stored, change] = [this.store.get(key), this.records[key]];
    if (!change || !stored) return;
    script.deepExtend(stored, members);
    this.bases.renew(change, members);
    for (const name in members) this.unseen.forget(change, name);
    this.settle(key, stored);
  }

  /**
   * An entity with changes has been read, or at least these members of it. False if nobody knows yet whether its new ETag
   * stands for a value that somebody else has entered beneath a change.
   */
  takeRead(key: string, members: Entity): boolean {
    const [stored, change] = [this.store.get(key), this.records[key]];
    if (!change || !stored) return true;
    const { etag, uri } = change.__metadata;
    change.__metadata = { ...stored.__metadata };
    this.settle(key, stored);
    const found = this.unseen.find(key, members);
    for (const name of found) this.bases.set(change, name, stored[name]);
    // It was edited while nobody could read it.
    if (!uri || (found.length && this.groups.leavesByItself(key)))
      queueMicrotask(() => this.queued.addAgain(key, change));
    if (!etag || etag === stored.__metadata.etag || !this.records[key]) return true;
    const isKnown = Object.keys(change).every((name) => name in members || stored[name] === undefined);
    if (!isKnown || this.bases.hides(change, stored)) change.__metadata.etag = etag;
    return isKnown;
  }

  /**
   * Without an ETag the service would let edits replace what somebody else has entered beneath them. So a save leaves these behind,
   * unless their user has seen what is there.
   */
  keepOthers(key: string): void {
    const [stored, change] = [this.store.get(key), this.records[key]];
    if (!change || !stored) return;
    const hidden = this.bases.listHidden(change, stored).filter((name) => !this.model.isLaundering(`/${key}/${name}`));
    for (const name of this.unseen.findReplaced(key, hidden)) this.bases.set(change, name, stored[name]);
  }

  /** Whether somebody else's value lies beneath an edit of the entity, and the user doesn't know of it. */
  hideOthers(key: string): boolean {
    const [stored, change] = [this.store.get(key), this.records[key]];
    return !!change && !!stored && this.bases.hides(change, stored);
  }

  /** The same if the values that the entity has for these names are the user's own. */
  hideOthersBeside(key: string, names: string[]): boolean {
    const [stored, change] = [this.store.get(key), this.records[key]];
    if (!change || !stored) return false;
    this.bases.renew(change, Object.fromEntries(names.map((name) => [name, stored[name]])));
    return this.bases.hides(change, stored);
  }

  /**
   * What has changed the entity was the user's own edit, or he has heard of somebody else's. What he saves now is meant to
   * replace that. In the second case not so what is on its way already: it goes with the older ETag, and is refused, too.
   * @returns Whether nothing is.
   */
  goOn(key: string, isOwn: boolean): boolean {
    if (!isOwn && (this.queued.isDelayed(key) || this.model.isLaundering(`/${key}`))) return false;
    const [stored, change] = [this.store.get(key), this.records[key]];
    if (!change || !stored) return true;
    if (!isOwn) this.unseen.markReplaced(key, this.bases.listHidden(change, stored));
    this.bases.renew(change, stored);
    change.__metadata = { ...stored.__metadata };
    return true;
  }

  /** Another record may get the key by now: what was sent for this one, and got no answer, says nothing of that. */
  forgetLost(key: string): void {
    this.conflicts.noteStored(key);
  }

  /** Drops what the entity's change has in common with members that are stored. */
  settle(key: string, members: Entity): void {
    const change = this.records[key];
    if (!change) return;
    dropEqual(change, members, (name) => this.model.isLaundering(`/${key}/${name}`));
    if (!isEmpty(change)) return;
    delete this.records[key];
    this.queue.takeBack(key, this.groups.of(key).groupId);
  }

  /** A list may have brought a new entity before its draft heard of it, and the user has gone on there. */
  hasLaterEdit(key: string, name: string, draft: Entity): boolean {
    const change = this.records[key];
    return !!change && name in change && this.bases.isLater(change, draft, name);
  }

  /** Gives up an entity's change, whatever is queued for it, and returns it. */
  remove(key: string): Entity | undefined {
    const change = this.records[key];
    delete this.records[key];
    return change;
  }

  /** Lets nobody wait for values that are still being found out. */
  close(): void {
    this.withoutValue.giveUp();
  }

  destroy(): void {
    for (const key in this.records) this.remove(key);
  }

  /** Gives up an entity's change, and what is queued for it. */
  discard(key: string): void {
    const { groupId } = this.groups.of(key);
    if (this.remove(key)?.__metadata.created) this.drafts.dropBelow(key);
    this.model.oMetadata.loaded().then(() => this.queue.takeBack(key, groupId));
  }
}

const isDraft = (context: MaybeContext) => !!(context as { bCreated?: boolean } | undefined)?.bCreated;

const membersOf = (change: Entity) => Object.keys(change).filter((name) => name !== "__metadata");

const isEmpty = (change: Entity) => membersOf(change).length === 0;

function dropEqual(change: Entity, stored: Entity, isSpared?: (name: string) => boolean): void {
  for (const [name, value] of Object.entries(change)) {
    if (name === "__metadata" || isSpared?.(name)) continue;
    const isNested = script.isPlainObject(value) && script.isPlainObject(stored[name]);
    if (isNested) dropEqual(value, stored[name]);
    if (isNested ? isEmpty(value) : script.equal(value, stored[name])) delete change[name];
  }
}

function dropMember(record: Entity, [name, ...below]: string[]): void {
  const isNested = below.length > 0 && Object.hasOwn(record, name) && script.isPlainObject(record[name]);
  if (isNested) dropMember(record[name], below);
  if (!below.length || (isNested && isEmpty(record[name]))) delete record[name];
}
