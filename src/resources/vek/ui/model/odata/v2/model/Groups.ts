import script from "vek.util.script";
import type ODataMetadata from "../../ODataMetadata";
import type EntityStore from "./EntityStore";
import type { ChangeGroup, Grouping } from "./records";

/** Which groups wait for `submitChanges`, and in which group and change set an entity's change travels. */
export default class Groups {
  private deferredIds: Record<string, string> = {};
  private readonly reservedIds = new Set<string>();
  private byType: Record<string, ChangeGroup> = {};

  constructor(
    private readonly metadata: ODataMetadata,
    private readonly store: EntityStore,
  ) {}

  get deferred(): Record<string, string> {
    return this.deferredIds;
  }

  get changeGroups(): Record<string, ChangeGroup> {
    return this.byType;
  }

  defer(groupIds: string[]): void {
    this.deferredIds = Object.fromEntries(groupIds.map((id) => [id, id]));
  }

  /** Whatever else is deferred, now or later, only a submit that names this group sends what waits in it. */
  reserve(groupId: string): void {
    this.reservedIds.add(groupId);
  }

  isReserved(groupId?: string): boolean {
    return this.reservedIds.has(String(groupId));
  }

  isDeferred(groupId?: string): boolean {
    return Object.hasOwn(this.deferredIds, String(groupId)) || this.isReserved(groupId);
  }

  /** The group in which the entity's edits wait for a submit; nothing if they leave by themselves. */
  waitingOf(key: string): string | undefined {
    const { groupId } = this.of(key);
    return this.isDeferred(groupId) ? String(groupId) : undefined;
  }

  leavesByItself(key: string): boolean {
    return this.waitingOf(key) === undefined;
  }

  /** Whether a submit takes the group along. @param wanted The group that it names, if it does. */
  goesWith(groupId?: string, wanted?: string): boolean {
    return wanted ? groupId === wanted : this.isDeferred(groupId) && !this.isReserved(groupId);
  }

  /** By the name of the entity type, and under "*" for all others. */
  assign(groups: Record<string, ChangeGroup>): void {
    this.byType = groups;
  }

  of(key: string): Grouping {
    const created = this.store.creationOf(key);
    if (created) return { groupId: created.groupId, changeSetId: created.changeSetId };
    const typeName = this.metadata._getEntityTypeByPath(key)?.name ?? "*";
    const { groupId, batchGroupId, changeSetId, single } = this.byType[typeName] ?? this.byType["*"] ?? {};
    return { groupId: groupId ?? batchGroupId, changeSetId: single ? script.uid() : changeSetId };
  }
}
