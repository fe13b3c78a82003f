import type { Value, Values } from "../../../types";
import type Changes from "./_Changes";
import changeFacts, { type Change } from "./_changeFacts";
import type { Place } from "./_entities";
import Helper, { type ODataError } from "./_Helper";
import type Requestor from "./_Requestor";
import type { Guard } from "./_Requestor";
import Sight from "./_Sight";

/** What an action is bound to. */
export interface Bound {
  /** None for a list, or where the entity is not known. */
  entity?: Place;
  address: string;
  /** The addresses of the entities that this belongs to, as an item to its order. */
  owners: readonly string[];
  /** Whether the entity's ETag is sent. */
  hasETag: boolean;
  /** Whether what the action has returned is the entity. */
  isReturned(answer: Values): boolean;
}

/** An action changes the entity that it is bound to. So it takes turns with the other changes of that, and of its owners. */
export default class Actions {
  constructor(
    private readonly requestor: Requestor,
    private readonly changes: Changes,
  ) {}

  call(url: string, groupId: string, parameters: Values, bound: Bound): Promise<Value> {
    const { entity, address, owners, hasETag } = bound;
    const changed = [...(entity ? [address] : []), ...owners];
    const leavesByItself = Helper.leavesByItself(groupId);
    const calledAt = this.requestor.tick();
    const sight = entity && hasETag ? new Sight(this.requestor, entity, address) : undefined;
    let failure: Error | undefined;
    const guard: Guard = {
      look: () => sight?.look(),
      check(earlier) {
        const isBehindPart = earlier.some((other) => other.changed?.slice(1).includes(address));
        const checked = sight?.check(isBehindPart);
        // A save is stored as a whole or not at all.
        if (!leavesByItself) return checked;
        return checked?.catch((error) => {
          failure = error;
        });
      },
      isOutdated: () => !!sight?.hasNews,
      findObstacle: () => (leavesByItself ? (this.findRefusal(address, calledAt) ?? failure) : undefined),
    };
    const headers = sight && { "If-Match": () => sight.eTag };
    const leave = () => this.requestor.request("POST", url, groupId, headers, parameters, changed, guard);
    const settled = entity && leavesByItself && this.changes.lost.ensure(address);
    const ready = settled || (leavesByItself && this.awaitRendering(address, groupId));
    const answer = ready ? ready.then(leave) : leave();
    answer.then(
      (result) => this.take(bound, result),
      (error) => this.fail(bound, error),
    );
    return answer;
  }

  /**
   * Entries of the group "$auto" leave before the next rendering. Who presses Enter enters and acts at once. In one change set
   * with what is done to an item, its order's action would have to go without an ETag.
   */
  private awaitRendering(address: string, groupId: string): Promise<void> | undefined {
    const isWaiting = (edit: Change) => edit.groupId === "$auto" && !this.requestor.hasLeft(edit.request);
    const isOvertaking =
      groupId === "$direct" && this.changes.open.all.some((edit) => isWaiting(edit) && isWithin(edit, address));
    const [queued] = this.requestor.mBatchQueue.$auto ?? [[]];
    const isBehindPart = queued.some(({ changed = [] }) => changed.slice(1).includes(address));
    if (!isOvertaking && !isBehindPart) return undefined;
    return new Promise((resolve) => vek.ui.getCore().addPrerenderingTask(resolve));
  }

  /**
   * Who approves an order means it with what he has just entered. If that has been turned down since the call, in the order
   * or in what belongs to it, this gives the reason.
   */
  private findRefusal(address: string, calledAt: number): Error | undefined {
    const { open, refused } = this.changes;
    const isRecent = ({ madeAt, refusedAt = 0 }: Change) => madeAt < calledAt && refusedAt > calledAt;
    const edit = [...open.all, ...refused.edits].find((one) => isRecent(one) && isWithin(one, address));
    return edit?.failure && new Error(Helper.reasonOf(edit.failure), { cause: edit.failure });
  }

  private take({ entity, address, owners, hasETag, isReturned }: Bound, answer: Value): void {
    // Without an ETag the answer may hold what somebody else has changed, and the user hasn't seen.
    const isEntity = !!entity && hasETag && Helper.isObject(answer) && isReturned(answer);
    if (entity && Helper.isObject(answer) && !isReturned(answer)) this.changes.parts.noteAdded(answer);
    if (entity) this.changes.takeActed(entity, address, isEntity ? answer : undefined);
    if (entity) this.changes.parts.noteOwn(entity, address, owners, isEntity);
    this.changes.owners.renew(owners);
  }

  /** Somebody else may have changed the entity, or the action has been carried out, though its answer was lost. */
  private fail({ entity, address }: Bound, error: ODataError): void {
    if (!entity) return;
    if (error.isConcurrentModification) this.changes.readAnew(entity, address);
    this.changes.lost.noteAction(entity, address, error);
    this.changes.lost.settle(address);
  }
}

/** Whether the edit is the entity's, or that of something that belongs to it. */
const isWithin = (edit: Change, address: string): boolean =>
  changeFacts.addressOf(edit) === address || !!edit.owners?.includes(address);
