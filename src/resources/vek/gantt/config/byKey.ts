/** Configuration elements by their keys. Of two with one key, the later counts: name the defaults first. */
export default function byKey<One extends { getKey(): string | null }>(
  ...lists: (readonly One[] | null | undefined)[]
): Map<string, One> {
  return new Map(lists.flatMap((list) => list ?? []).map((entry) => [entry.getKey() ?? "", entry]));
}
