/** The attribute "dir" for a text direction, or for a control's; none where the direction is inherited. */
export default function dirOf(source: string | { getTextDirection(): string }): string | undefined {
  const direction = typeof source === "string" ? source : source.getTextDirection();
  return direction === "Inherit" ? undefined : direction.toLowerCase();
}
