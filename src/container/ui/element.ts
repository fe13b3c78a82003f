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

const STYLE_PATIENCE = 3000;
const LONGEST_STYLE_PATIENCE = 60_000;

/** Settles once nothing that the container draws would show without its style, or after a moment without an answer. */
export async function loadStyles(patience = STYLE_PATIENCE, query = ""): Promise<void> {
  const link = element("link", { rel: "stylesheet", href: `${webRoot}container/styles/container.css${query}` });
  const isLoaded = new Promise<boolean>((resolve) => {
    link.onload = () => resolve(true);
    link.onerror = () => resolve(false);
    setTimeout(resolve, patience, false);
  });
  document.head.append(link);
  if ((await isLoaded) || patience > LONGEST_STYLE_PATIENCE) return;
  // While a request hangs, the browser does not send the same one again.
  setTimeout(loadStyles, patience, patience * 2, `?${patience}`);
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
