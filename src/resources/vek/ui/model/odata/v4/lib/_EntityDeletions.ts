import type Changes from "./_Changes";
import entities, { type Place } from "./_entities";
import type { ODataError } from "./_Helper";
import type Requestor from "./_Requestor";

/** Entities that are being deleted. */
export default class EntityDeletions {
  /** By data object. */
  private readonly underWay = new WeakMap<object, Promise<void>>();

  constructor(
    private readonly requestor: Requestor,
    private readonly changes: Pick<Changes, "awaitEdits" | "giveUpRefused" | "readAnew">,
  ) {}

  of(entity: Place): Promise<void> | undefined {
    return this.underWay.get(entities.valueAt(entity));
  }

  /** Fulfilled once the entity is gone. */
  start(entity: Place, url: string, groupId: string): Promise<void> {
    const data = entities.valueAt(entity);
    if (this.underWay.has(data)) throw new Error(`Must not delete twice: ${url}`);
    const deletion = this.send(entity, url, groupId).then(() => this.changes.giveUpRefused(entity));
    this.underWay.set(data, deletion);
    deletion.catch(() => this.underWay.delete(data));
    return deletion;
  }

  private async send(entity: Place, url: string, groupId: string): Promise<void> {
    // In one change set with the edits on their way it would carry an ETag that they have made old.
    const edits = this.changes.awaitEdits(entity, url);
    if (edits) await edits;
    try {
      await this.requestor.request("DELETE", url, groupId, entities.ifMatch(entity));
    } catch (error) {
      if ((error as ODataError).isConcurrentModification) this.changes.readAnew(entity, url);
      // Somebody else was quicker, which is as good.
      if (!isGone(error)) throw error;
      // Of several that travelled together, nobody knows which one it was, and the others must not be refused for it.
      if (!(error as ODataError).isOfSeveral) return;
      await this.requestor.request("DELETE", url, "$direct", entities.ifMatch(entity)).catch(ignoreGone);
    }
  }
}

const isGone = (error: unknown) => [404, 410].includes((error as ODataError).status ?? 0);

function ignoreGone(error: unknown): void {
  if (!isGone(error)) throw error;
}
