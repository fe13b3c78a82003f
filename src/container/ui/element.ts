/** A new element with some of its properties set, and with children. Texts are never read as markup. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const created = Object.assign(document.createElement(tag), properties);
  created.append(...children);
  return created;
}

/** Puts one of the container's own layers over the page. */
export function showLayer(layer: HTMLElement): void {
  layer.classList.add("vekNative");
  document.body.append(layer);
}
