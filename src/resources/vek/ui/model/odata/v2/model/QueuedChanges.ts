import script from "vek.util.script";
import type ODataModel from "../ODataModel";
import type Conflicts from "./Conflicts";
import type Creations from "./Creations";
import type EntityStore from "./EntityStore";
import type Groups from "./Groups";
import type LostCreations from "./LostCreations";
import type PendingChanges from "./PendingChanges";
import type RequestQueue from "./RequestQueue";
import type { Creation, Entity, Request } from "./records";
import type Saves from "./Saves";

/** Queues the requests for edits and new entities, once nothing stands in their way. */
export default class QueuedChanges {
  /** The keys of those whose edits wait for a conflict's end, to be sent by themselves. */
  private readonly delayed = new Set<string>();

  constructor(
    private readonly model: ODataModel,
    private readonly changes: Pick<PendingChanges, "records" | "unseen">,
    private readonly store: EntityStore,
    private readonly groups: Groups,
    private readonly queue: RequestQueue,
    private readonly conflicts: Conflicts,
    private readonly lostCreations: LostCreations,
    private readonly creations: Creations,
    private readonly saves: Saves,
  ) {}

  isDelayed = (key: string): boolean => this.delayed.has(key);

  /** A request that is about to leave must not carry what was taken back. */
  rebuild(key: string): void {
    const { model } = this;
    const change = script.deepCopy(this.changes.records[key]);
    model.oMetadata.loaded().then(() => {
      if (!this.queue.holds(key, this.groups.of(key).groupId)) return;
      this.changes.unseen.dropKept(key, change);
      this.push(key, model._processChange(key, change, model.sDefaultUpdateMethod));
    });
  }

  /** For what has been found out about the entity's edits meanwhile. */
  addAgain(key: string, change?: Entity): void {
    if (change && this.changes.records[key] === change) this.add(key, change);
  }

  add(key: string, change: Entity): void {
    const { model } = this;
    // For a deferred group this only keeps the change's place in the order; `submit` builds the payload.
    const leavesByItself = this.groups.leavesByItself(key);
    const data = leavesByItself ? script.deepCopy(change) : { __metadata: change.__metadata };
    this.addSoon(key, () => {
      const isVain = leavesByItself && this.changes.unseen.dropKept(key, data);
      return isVain ? undefined : model._processChange(key, data, model.sDefaultUpdateMethod);
    });
  }

  /** Goes the same way as all other requests, which keeps their order. */
  addSoon(key: string, build: () => Request | undefined): void {
    const leavesByItself = this.groups.leavesByItself(key);
    const isLost = leavesByItself && this.lostCreations.has(key);
    const conflicts = leavesByItself ? this.conflicts.resolve([key]) : [];
    const loaded = this.model.oMetadata.loaded();
    const resolved = conflicts.length ? Promise.all([loaded, ...conflicts]) : loaded;
    const ready: Promise<unknown> = isLost ? this.lostCreations.find(key) : resolved;
    if (conflicts.length) this.delayed.add(key);
    const enqueued = ready.then((foundKey) => {
      this.delayed.delete(key);
      if (isLost && foundKey) return;
      // It has turned out to be stored, or its entity to be gone.
      if (conflicts.length && !this.changes.records[key]) return;
      const request = build();
      if (request) this.push(key, request);
      this.queue.sendSoon(this.queue.automatic);
    });
    if (leavesByItself) this.saves.follow(enqueued);
  }

  push(key: string, request: Request): void {
    const { groupId, changeSetId } = this.groups.of(key);
    // What is edited meanwhile follows under the new key. What has been deleted has no more changes.
    if (this.isBeingCreated(key) || !this.store.get(key)) return;
    const created: Creation | undefined = this.store.get(key)?.__metadata?.created;
    const own = { ...request, key };
    const { success, error } = created && !this.queue.holds(key, groupId) ? this.creations.follow(own, created) : {};
    this.queue.push(this.queue.queuesOf(groupId), groupId, changeSetId, own, success, error);
  }

  /** A draft that is on its way would be created twice. */
  isBeingCreated(key: string): boolean {
    const created: Creation | undefined = this.store.get(key)?.__metadata?.created;
    return !!created && !created.functionImport && this.model.isLaundering(`/${key}`);
  }
}
