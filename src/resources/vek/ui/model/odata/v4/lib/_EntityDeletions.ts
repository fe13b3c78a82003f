import type Changes from "./_Changes";
import entities, { type Place } from "./_entities";
import Helper, { type ODataError } from "./_Helper";
import type Requestor from "./_Requestor";

/** Entities that are being deleted. */
export default class EntityDeletions {
  /** By data object. */
  private readonly underWay = new WeakMap<object, Promise<void>>();

  constructor(
    private readonly requestor: Requestor,
    private readonly changes: Pick<Changes, "awaitEdits" | "giveUpRefused" | "owners" | "parts" | "readAnew">,
  ) {}

  of(entity: Place): Promise<void> | undefined {
    return this.underWay.get(entities.valueAt(entity));
  }

  /**
   * Fulfilled once the entity is gone.
   * @param owners The addresses of those that it belongs to. They are shown as the service has made them.
   */
  start(entity: Place, url: string, groupId: string, owners: readonly string[]): Promise<void> {
    const data = entities.valueAt(entity);
    if (this.underWay.has(data)) throw new Error(`Must not delete twice: ${url}`);
    const deletion = this.send(entity, url, groupId, owners).then(() => {
      this.changes.giveUpRefused(entity);
      this.changes.parts.noteOwn(entity, Helper.dropQuery(url), owners, false);
      this.changes.owners.renew(owners);
    });
    this.underWay.set(data, deletion);
    deletion.catch(() => this.underWay.delete(data));
    return deletion;
  }

  private async send(entity: Place, url: string, groupId: string, owners: readonly string[]): Promise<void> {
    const changed = [Helper.dropQuery(url), ...owners];
    const remove = (group: string) =>
      this.requestor.request("DELETE", url, group, entities.ifMatch(entity), undefined, changed);
    // In one change set with the edits on their way it would carry an ETag that they have made old.
    const edits = this.changes.awaitEdits(entity, url);
    if (edits) await edits;
    try {
      await remove(groupId);
    } catch (error) {
      if ((error as ODataError).isConcurrentModification) this.changes.readAnew(entity, url);
      if (Helper.isWithoutWord(error as ODataError) && (await this.isMissing(url))) return;
      // Somebody else was quicker, which is as good.
      if (!Helper.isGone(error as ODataError)) throw error;
      // Of several that travelled together, nobody knows which one it was, and the others must not be refused for it.
      if (!(error as ODataError).isOfSeveral) return;
      await remove("$direct").catch(ignoreGone);
    }
  }

  private isMissing(url: string): Promise<boolean> {
    return this.requestor.request("GET", url).then(() => false, Helper.isGone);
  }
}

function ignoreGone(error: unknown): void {
  if (!Helper.isGone(error as ODataError)) throw error;
}
