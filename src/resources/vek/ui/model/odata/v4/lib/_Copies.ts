import type { Values } from "../../../types";
import type { Place } from "./_entities";

/** Who has the data object, and knows what it stands for. */
export interface Holder {
  /** The entity's address, if it can be told without a read. */
  findAddress(): string | undefined;
  /**
   * Where to read the entity again with the single ones that came with it, such as an order's customer. Nothing if these
   * stay the same, whatever values the properties get.
   */
  findLinkedRead?(changed: string[]): string | undefined;
}

/** Finds all data objects of an entity: lists and forms that read by themselves each have one. */
export default class Copies {
  private readonly owners = new Set<WeakRef<Values>>();
  private readonly known = new WeakMap<Values, { path: string; holder: Holder }>();
  private readonly ends = new FinalizationRegistry<WeakRef<Values>>((owner) => this.owners.delete(owner));

  /** True if it was not known yet. The holder is asked only when somebody looks for an entity, since that takes its time. */
  add({ owner, path }: Place, holder: Holder): boolean {
    const isNew = !this.known.has(owner);
    if (isNew) {
      const reference = new WeakRef(owner);
      this.owners.add(reference);
      this.ends.register(owner, reference);
    }
    this.known.set(owner, { path, holder });
    return isNew;
  }

  find(address: string): Place[] {
    return [...this.owners].flatMap((reference) => {
      const owner = reference.deref();
      const copy = owner && this.known.get(owner);
      return copy?.holder.findAddress() === address ? [{ owner: owner as Values, path: copy.path }] : [];
    });
  }

  holderOf({ owner, path }: Place): Holder | undefined {
    const copy = this.known.get(owner);
    return copy?.path === path ? copy.holder : undefined;
  }
}
