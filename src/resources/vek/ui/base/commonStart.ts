/** How many entries two lists have in common at their start. Everyone asks here, so that the loop is compiled soon. */
export default function commonStart(one: readonly unknown[], other: readonly unknown[]): number {
  const end = Math.min(one.length, other.length);
  let start = 0;
  while (start < end && one[start] === other[start]) start++;
  return start;
}
