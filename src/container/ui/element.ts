import { webRoot } from "../addresses";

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

/** Settles once nothing that the container draws would show without its style. */
export async function loadStyles(): Promise<void> {
  const link = element("link", { rel: "stylesheet", href: `${webRoot}container/styles/container.css` });
  const settled = new Promise((resolve) => {
    link.onload = link.onerror = resolve;
  });
  document.head.append(link);
  await settled;
}

export const icon = (name: string): HTMLElement =>
  element("span", { className: `vekNativeIcon vekNativeIcon-${name}`, ariaHidden: "true" });

export const button = (label: string, onclick: () => void): HTMLButtonElement =>
  element("button", { className: "vekNativeButton", type: "button", onclick }, label);

export const iconButton = (name: string, label: string, onclick: () => void): HTMLButtonElement =>
  element("button", { className: "vekNativeButton vekNativeQuiet", ariaLabel: label, onclick }, icon(name));

/** Hands content to the user as a download, or a link to the app that serves its scheme. */
export function handToSystem(content: string | File): void {
  if (typeof content === "string") {
    element("a", { href: content }).click();
    return;
  }
  const href = URL.createObjectURL(content);
  element("a", { href, download: content.name }).click();
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
}
