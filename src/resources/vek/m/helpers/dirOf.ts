/** The attribute "dir" for a control's text; none where it inherits the direction. */
export default function dirOf(control: { getTextDirection(): string }): string | undefined {
  const direction = control.getTextDirection();
  return direction === "Inherit" ? undefined : direction.toLowerCase();
}
