import { Refusal } from "../../../../server/odata/Refusal.js";
import Purchasing from "../../../../server/odata/services/drafts/index.js";

interface Entity {
  OrderID: string;
  IsActiveEntity: boolean;
}

/** Purchase orders of which the service refuses some. It numbers what it says, so that each can be told from the others. */
export default class RefusingOrders extends Purchasing {
  readonly locked = new Set<string>();
  /** By their numbers: the orders that the refusals are about. */
  readonly refused: string[] = [];

  constructor(root: string, metadata: string) {
    super(root, metadata);
    // No colleague is at work.
    this.sets.Drafts = [];
    for (const order of this.sets.Orders) Object.assign(order, { HasDraftEntity: false, Status: "Open" });
    const { Approve } = this.functions;
    this.functions.Approve = (order, ifMatch) => {
      if (this.locked.has(order.OrderID)) this.refuse(order);
      return Approve(order, ifMatch);
    };
  }

  /** A bad entry is refused for good. */
  update(set: string, entity: Entity, values: Record<string, unknown>): void {
    if (Object.values(values).some((value) => value === 666 || String(value).startsWith("bad"))) this.refuse(entity);
    super.update(set, entity, values);
  }

  remove(set: string, entity: Entity): void {
    if (entity.IsActiveEntity && this.locked.has(entity.OrderID)) this.refuse(entity);
    super.remove(set, entity);
  }

  /** Every second message is marked as one about the request. */
  private refuse({ OrderID }: Entity): never {
    const number = this.refused.push(OrderID) - 1;
    throw new Refusal(400, `Refusal ${number}`, number % 2 ? "/#TRANSIENT#" : undefined, undefined);
  }
}
