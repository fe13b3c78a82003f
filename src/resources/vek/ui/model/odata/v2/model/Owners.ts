import Renewals from "../../Renewals";

/**
 * Which records others belong to: an order's items came with it, were read by way of it, or name it. Whoever changes an item
 * changes the order, too: its total, and its ETag.
 */
export default class Owners {
  /** By key. Most records have none or one, and all that came together share the list. */
  private readonly direct = new Map<string, readonly string[]>();
  readonly renewals = new Renewals();

  /** @param listNamed Gives those that a record names itself, as the metadata tell. */
  constructor(private readonly listNamed: (key: string) => string[]) {}

  note(keys: readonly string[], owner: string): void {
    const alone = [owner];
    for (const key of keys) {
      const known = this.direct.get(key);
      if (key !== owner && !known?.includes(owner)) this.direct.set(key, known ? [...known, owner] : alone);
    }
  }

  /** Those that a record belongs to, and all that these belong to. */
  of(key: string): string[] {
    const found = new Set([key]);
    for (const one of found)
      for (const owner of [...(this.direct.get(one) ?? []), ...this.listNamed(one)]) found.add(owner);
    found.delete(key);
    return [...found];
  }

  /** Those of the records that may have another ETag by the user's change of this one. */
  renewedBy(key: string, keys: () => string[]): string[] {
    return this.renewals.renewedBy({ key, owners: this.of(key) }, keys, (one) => this.of(one));
  }
}
