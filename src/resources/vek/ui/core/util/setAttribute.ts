/** Patches a drawn node, if there is one. An empty value takes the attribute away. */
export default function setAttribute(
  node: Element | null | undefined,
  name: string,
  value?: string | null | false,
): void {
  if (value) node?.setAttribute(name, value);
  else node?.removeAttribute(name);
}
