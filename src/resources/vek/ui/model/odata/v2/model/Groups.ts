import script from "vek.util.script";
import Helper from "./Helper";
import type { ChangeGroup, Grouping } from "./records";

/** Which groups wait for `submitChanges`, and in which group and change set an entity's change travels. */
export default class Groups extends Helper {
  deferred: Record<string, string> = {};
  /** By the name of the entity type, and under "*" for all others. */
  changeGroups: Record<string, ChangeGroup> = {};

  setDeferredGroups(groupIds: string[]): void {
    this.deferred = Object.fromEntries(groupIds.map((id) => [id, id]));
  }

  isDeferred(groupId?: string): boolean {
    return Object.hasOwn(this.deferred, String(groupId));
  }

  /** The group in which the entity's edits wait for a submit; nothing if they leave by themselves. */
  waitingOf(key: string): string | undefined {
    const { groupId } = this._resolveGroup(key);
    return this.isDeferred(groupId) ? String(groupId) : undefined;
  }

  /** Whether a submit takes the group along. @param wanted The group that it names, if it does. */
  goesWith(groupId?: string, wanted?: string): boolean {
    return wanted ? groupId === wanted : this.isDeferred(groupId);
  }

  setChangeGroups(groups: Record<string, ChangeGroup>): void {
    this.changeGroups = groups;
  }

  _resolveGroup(key: string): Grouping {
    const created = this.store.creationOf(key);
    if (created) return { groupId: created.groupId, changeSetId: created.changeSetId };
    const typeName = this.model.oMetadata._getEntityTypeByPath(key)?.name ?? "*";
    const { groupId, batchGroupId, changeSetId, single } = this.changeGroups[typeName] ?? this.changeGroups["*"] ?? {};
    return { groupId: groupId ?? batchGroupId, changeSetId: single ? script.uid() : changeSetId };
  }
}
