/**
 * The sizes of a container's areas. Every second one is automatic and shares what the others leave, so the charts fill
 * the container whatever the rounding.
 * @param configured By position; where it says nothing, the areas are about equal.
 */
export default function areaSizes(count: number, configured: (string | null | undefined)[] = []): string[] {
  return Array.from({ length: count }, (_, index) => {
    const size = configured[index];
    if (index % 2 === 1) return "auto";
    return size && size !== "auto" ? size : `${Math.floor(100 / count)}%`;
  });
}
