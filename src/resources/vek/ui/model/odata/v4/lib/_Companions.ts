/** What belongs to objects and lasts as long as they do. Unlike a `WeakMap`'s, its entries can be gone through. */
export default class Companions<Owner extends object, Companion> {
  private readonly all = new WeakMap<Owner, Companion>();
  private readonly owners = new Set<WeakRef<Owner>>();
  private readonly ends = new FinalizationRegistry<WeakRef<Owner>>((owner) => this.owners.delete(owner));

  get(owner: Owner): Companion | undefined {
    return this.all.get(owner);
  }

  set(owner: Owner, companion: Companion): void {
    if (!this.all.has(owner)) {
      const reference = new WeakRef(owner);
      this.owners.add(reference);
      this.ends.register(owner, reference);
    }
    this.all.set(owner, companion);
  }

  delete(owner: Owner): void {
    if (!this.all.delete(owner)) return;
    for (const reference of this.owners) if (reference.deref() === owner) this.owners.delete(reference);
  }

  entries(): [Owner, Companion][] {
    return [...this.owners].flatMap((reference): [Owner, Companion][] => {
      const owner = reference.deref();
      return owner ? [[owner, this.all.get(owner) as Companion]] : [];
    });
  }

  values(): Companion[] {
    return this.entries().map(([, companion]) => companion);
  }
}
