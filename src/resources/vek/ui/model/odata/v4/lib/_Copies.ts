import type { Values } from "../../../types";
import type { Place } from "./_entities";

/** Finds all data objects of an entity: lists and forms that read by themselves each have one. */
export default class Copies {
  private readonly owners = new Set<WeakRef<Values>>();
  private readonly known = new WeakMap<Values, { path: string; findAddress(): string | undefined }>();
  private readonly ends = new FinalizationRegistry<WeakRef<Values>>((owner) => this.owners.delete(owner));

  /**
   * True if it was not known yet.
   * @param findAddress Called only when somebody looks for an entity, since it takes its time.
   */
  add({ owner, path }: Place, findAddress: () => string | undefined): boolean {
    const isNew = !this.known.has(owner);
    if (isNew) {
      const reference = new WeakRef(owner);
      this.owners.add(reference);
      this.ends.register(owner, reference);
    }
    this.known.set(owner, { path, findAddress });
    return isNew;
  }

  find(address: string): Place[] {
    return [...this.owners].flatMap((reference) => {
      const owner = reference.deref();
      const copy = owner && this.known.get(owner);
      return copy?.findAddress() === address ? [{ owner: owner as Values, path: copy.path }] : [];
    });
  }
}
