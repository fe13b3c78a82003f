import type { Value, Values } from "../../../types";
import type Changes from "./_Changes";
import entities, { type Place } from "./_entities";
import Helper, { type ODataError } from "./_Helper";
import type Requestor from "./_Requestor";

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
    const headers = entity && hasETag ? entities.ifMatch(entity) : undefined;
    const leave = () => this.requestor.request("POST", url, groupId, headers, parameters, changed);
    // An application's group leaves with a save, which sees to that itself.
    const settled = entity && Helper.leavesByItself(groupId) && this.changes.lost.settle(address);
    const answer = settled ? settled.then(leave) : leave();
    answer.then(
      (result) => this.take(bound, result),
      (error) => this.fail(bound, error),
    );
    return answer;
  }

  private take({ entity, address, owners, isReturned }: Bound, answer: Value): void {
    this.changes.owners.renew(owners);
    if (!entity) return;
    const isEntity = Helper.isObject(answer) && isReturned(answer);
    this.changes.takeActed(entity, address, isEntity ? answer : undefined);
  }

  /** Somebody else may have changed the entity, or the action has been carried out, though its answer was lost. */
  private fail({ entity, address }: Bound, error: ODataError): void {
    if (!entity) return;
    if (error.isConcurrentModification) this.changes.readAnew(entity, address);
    this.changes.lost.noteAction(entity, address, error);
    this.changes.lost.settle(address);
  }
}
