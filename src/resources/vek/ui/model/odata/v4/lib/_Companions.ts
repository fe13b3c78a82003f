/** What belongs to objects and lasts as long as they do. Unlike a `WeakMap`'s, its values can be gone through. */
export default class Companions<Owner extends object, Companion> {
  private readonly all = new WeakMap<Owner, Companion>();
  private owners: WeakRef<Owner>[] = [];

  get(owner: Owner): Companion | undefined {
    return this.all.get(owner);
  }

  set(owner: Owner, companion: Companion): void {
    if (!this.all.has(owner)) this.owners = [...this.listOwners(), new WeakRef(owner)];
    this.all.set(owner, companion);
  }

  delete(owner: Owner): void {
    this.all.delete(owner);
  }

  values(): Companion[] {
    return this.listOwners().map((owner) => this.all.get(owner.deref() as Owner) as Companion);
  }

  /** Some may have gone. */
  private listOwners(): WeakRef<Owner>[] {
    return this.owners.filter((owner) => this.all.has(owner.deref() as Owner));
  }
}
