import type { Value } from "../../types";
import is from "./is";
import type { Change, Records, Seen } from "./types";

/** What a user knows of a record, and of what belongs to it, when he decides to delete it, or upon an action. */
export default class Sight {
  /** By record and path. Beneath his own edits he may know more than one value, or none. */
  private readonly known = new Map<string, Map<string, readonly Value[]>>();
  /** The same of what he has added meanwhile. It may belong elsewhere, and then nobody misses it here. */
  private readonly added = new Map<string, Map<string, readonly Value[]>>();
  /** The keys of what somebody else has deleted of it. */
  private readonly lost = new Set<string>();

  /** @param count How many records he knows to belong to it. He may decide without having seen them all. */
  constructor(
    private readonly records: Records,
    private readonly count = 0,
  ) {}

  /** Those of which he has seen something. */
  get keys(): string[] {
    return [...this.known].flatMap(([key, { size }]) => (size ? key : []));
  }

  /**
   * @param hiding Edits above what he hasn't seen.
   */
  look(key: string, hiding: readonly Change[] = []): void {
    if (this.records.recordOf(key)) this.known.set(key, this.see(key, hiding));
  }

  /** He has changed or made the record by what he does elsewhere. */
  noteAdded(key: string): void {
    const all = this.known.has(key) ? this.known : this.added;
    all.set(key, this.see(key));
  }

  private see(key: string, hiding: readonly Change[] = []): Map<string, readonly Value[]> {
    const known = new Map<string, readonly Value[]>();
    for (const { path, value } of this.records.seenIn(key)) {
      const above = hiding.filter((edit) => edit.path === path);
      known.set(path, above.length ? above.flatMap((edit) => edit.known) : [value]);
    }
    return known;
  }

  /** He has put the value there himself. */
  note(key: string, path: string, value: Value): void {
    this.known.get(key)?.set(path, [value]);
  }

  /** A new record has got its own key. */
  rename(key: string, to: string): void {
    const known = this.known.get(key);
    if (known) this.known.set(to, known);
    this.known.delete(key);
  }

  /** @param isOwn Whether he has deleted the record himself, too. */
  noteGone(key: string, isOwn: boolean): void {
    if (isOwn) this.lost.delete(key);
    if (this.known.delete(key) && !isOwn) this.lost.add(key);
  }

  /**
   * @param keys Of the record, and of what belongs to it by now.
   * @param changesOf What he has done since is no news, either.
   * @returns What he doesn't know.
   */
  findNews(keys: readonly string[], changesOf: (key: string) => readonly Change[]): Partial<Seen> | undefined {
    // What he has deleted himself, too, is gone as he knows it.
    if ([...this.lost].some((key) => !changesOf(key).some(is.deletion))) return {};
    if (!this.known.size) return undefined;
    const isNews = (key: string, { path, value }: Seen) => {
      const known = this.known.get(key) ?? this.added.get(key);
      if (!known) return !this.lost.has(key) && keys.length - 1 > this.count;
      // What wasn't on show he hasn't decided upon.
      const own = changesOf(key).flatMap((edit) => (edit.path === path ? [edit.value] : []));
      return ![...(known.get(path) ?? [value]), ...own].some((one) => this.records.isSame(one, value, key, path));
    };
    for (const key of keys) {
      const news = this.records.seenIn(key).find((seen) => isNews(key, seen));
      if (news) return news;
    }
    return undefined;
  }
}
