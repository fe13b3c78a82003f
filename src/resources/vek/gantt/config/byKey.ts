/** Configuration elements by their keys. Of two with one key, the later counts: name the defaults first. */
export default function byKey<Entry extends { getKey(): string | null }>(
  ...lists: (readonly Entry[] | null | undefined)[]
): Map<string, Entry> {
  return new Map(lists.flatMap((list) => list ?? []).map((entry) => [entry.getKey() ?? "", entry]));
}
