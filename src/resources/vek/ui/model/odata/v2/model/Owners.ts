/**
 * Which records others belong to: an order's items came with it, or were read by way of it. Whoever changes an item changes
 * the order, too: its total, and its ETag.
 */
export default class Owners {
  /** By key. Most records have none or one, and all that came together share the list. */
  private readonly direct = new Map<string, readonly string[]>();
  /** Pairs of entity sets: where a change of the owner gives what belongs to it new ETags as well. */
  private readonly reaching = new Set<string>();

  note(keys: readonly string[], owner: string): void {
    const alone = [owner];
    for (const key of keys) {
      const known = this.direct.get(key);
      if (key !== owner && !known?.includes(owner)) this.direct.set(key, known ? [...known, owner] : alone);
    }
  }

  /** Those that a record belongs to, and all that these belong to. */
  of(key: string): string[] {
    const found = new Set(this.direct.get(key));
    for (const owner of found) for (const next of this.direct.get(owner) ?? []) found.add(next);
    found.delete(key);
    return [...found];
  }

  noteReach(owner: string, key: string): void {
    this.reaching.add(pairOf(owner, key));
  }

  /** Whether a change of the owner is known to give the record another ETag, as some services do. */
  reaches(owner: string, key: string): boolean {
    return this.reaching.has(pairOf(owner, key)) && this.of(key).includes(owner);
  }

  /** Those of the records that get another ETag by the owner's change. */
  reachedBy(owner: string, keys: () => string[]): string[] {
    return this.reaching.size ? keys().filter((key) => this.reaches(owner, key)) : [];
  }
}

const pairOf = (...keys: string[]): string => keys.map((key) => key.split("(")[0]).join();
