import type { Values } from "../../../types";
import Companions from "./_Companions";
import type { Place } from "./_entities";

/** The user's last change of an entity. */
export interface OwnChange {
  /** When the service had confirmed it. */
  at: number;
  /** What the service has made of the entity. */
  values: Values;
  /** The last time that it didn't tell. */
  untoldAt: number;
}

/** Tells by data objects what the user himself has changed. */
export interface OwnChanges {
  changeOf(data: Values, since: number): OwnChange | undefined;
  /** Whether a read has brought another value of the property. */
  hasBrought(data: Values, name: string, since: number): boolean;
  /** Whether that was something that belongs to the entity, so that its total follows. */
  isAbove(data: Values, since: number): boolean;
  /** Whether an action of the user's has added the record, and nobody has changed it since. */
  hasAdded(record: Values): boolean;
}

/** An entity, or a list of those that belong to it, as its user knows it. */
export interface Known {
  /** When the service had been asked for what came along; infinite if nothing did. */
  readAt: number;
  /** Asks the service once more. */
  read(): Promise<Values[]>;
  /** Whether the answer has the same, but for what follows from the user's own changes. */
  isIn(fresh: Values[], own: OwnChanges): boolean;
  /** Has whoever shows it take what the service has by now. */
  renew(): void;
}

/** Gives a data object's values as they are beneath what is being edited. */
export type AsServed = (data: Values) => Values;

/** Who has the data object, and knows what it stands for. */
export interface Holder {
  /** The entity's address, if it can be told without a read. */
  findAddress(): string | undefined;
  /**
   * Where to read the entity again with those that came with it, such as an order's customer and items. Nothing if these
   * stay the same, whatever values the members get.
   */
  findLinkedRead?(changed: string[]): string | undefined;
  /** @param since When the service had been asked for the entity's own values. */
  know?(entity: Place, since: number, asServed: AsServed): Known | undefined;
  /** The same for lists that read by themselves. */
  knowLists?(asServed: AsServed): Known[];
  /** Has lists and forms of those that belong to the entity ask the service again, where they read by themselves. */
  readRelated?(changed: string[]): void;
}

/** Finds all data objects of an entity: lists and forms that read by themselves each have one. */
export default class Copies {
  private readonly known = new Companions<Values, { path: string; holder: Holder }>();

  /** True if it was not known yet. The holder is asked only when somebody looks for an entity, since that takes its time. */
  add({ owner, path }: Place, holder: Holder): boolean {
    const isNew = !this.known.get(owner);
    this.known.set(owner, { path, holder });
    return isNew;
  }

  find(address: string): Place[] {
    return this.known
      .entries()
      .flatMap(([owner, { holder, path }]) => (holder.findAddress() === address ? [{ owner, path }] : []));
  }

  holderOf({ owner, path }: Place): Holder | undefined {
    const copy = this.known.get(owner);
    return copy?.path === path ? copy.holder : undefined;
  }
}
