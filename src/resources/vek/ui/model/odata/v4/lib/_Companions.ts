/** What belongs to objects and lasts as long as they do. Unlike other `WeakMap`s, it can be gone through. */
export default class Companions<Owner extends object, Companion> extends WeakMap<Owner, Companion> {
  private owners: WeakRef<Owner>[] = [];

  set(owner: Owner, companion: Companion): this {
    if (!this.has(owner)) this.owners = [...this.listOwners(), new WeakRef(owner)];
    return super.set(owner, companion);
  }

  values(): Companion[] {
    return this.listOwners().map((owner) => this.get(owner.deref() as Owner) as Companion);
  }

  /** Some may have gone. */
  private listOwners(): WeakRef<Owner>[] {
    return this.owners.filter((owner) => this.has(owner.deref() as Owner));
  }
}
