/**
 * Which records others belong to: an order's items came with it, were read by way of it, or name it. Whoever changes an item
 * changes the order, too: its total, and its ETag.
 */
export default class Owners {
  /** By key. Most records have none or one, and all that came together share the list. */
  private readonly direct = new Map<string, readonly string[]>();
  /** The other way round, once somebody has asked. */
  private parts?: Map<string, string[]>;
  /** The keys of what has been deleted, or has left its owner's list. What belonged to that isn't there any more, either. */
  private readonly gone = new Set<string>();

  /** @param listNamed Gives those that a record names itself, as the metadata tell. */
  constructor(private readonly listNamed: (key: string) => string[]) {}

  note(keys: readonly string[], owner: string): void {
    this.parts = undefined;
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

  /** A list of what belongs to a record has been read again. What has left it is gone, or belongs elsewhere. */
  noteList(former: readonly string[], present: readonly string[]): void {
    const kept = new Set(present);
    for (const key of former) if (!kept.has(key)) this.noteGone(key);
  }

  noteArrival(key: string): void {
    this.parts = undefined;
    this.gone.delete(key);
  }

  noteGone(key: string): void {
    this.parts = undefined;
    this.gone.add(key);
  }

  /** All that belongs to a record. @param listKeys Gives those of the records that there are. */
  partsOf(key: string, listKeys: () => string[]): readonly string[] {
    this.parts ??= this.sort(listKeys());
    return this.parts.get(key) ?? [];
  }

  private sort(keys: string[]): Map<string, string[]> {
    const parts = new Map<string, string[]>();
    for (const key of keys) {
      const owners = this.of(key);
      if ([key, ...owners].some((one) => this.gone.has(one))) continue;
      for (const owner of owners) {
        const own = parts.get(owner);
        if (own) own.push(key);
        else parts.set(owner, [key]);
      }
    }
    return parts;
  }
}
