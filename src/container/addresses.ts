/** Where the app's packaged files lie: the folder of container.js, whatever page has loaded it. */
export const webRoot = new URL(".", (document.currentScript as HTMLScriptElement | null)?.src || location.href).href;

/** What lies in the package; the local server answers other paths of the same origin in the name of remote servers. */
export const isPackaged = (path: string): boolean => /^([^/]*$|(container|korv|plugins|resources)\/)/.test(path);

export const makeAbsolute = (address: string): string => new URL(address, location.href).href;

/** Whether an address belongs to the app's own packaged pages, as opposed to those of a server. */
export function isOwnPage(address: string): boolean {
  if (!URL.canParse(address, location.href)) return false;
  const { protocol, origin, pathname } = new URL(address, location.href);
  if (protocol === "file:") return true;
  const page = origin + pathname;
  return page.startsWith(webRoot) && isPackaged(page.slice(webRoot.length));
}

/** Whether it is one of the app's packaged pages, and no other file. */
export const isScreen = (address: string): boolean =>
  isWebAddress(address) && isOwnPage(address) && /(\/|\.html)$/.test(new URL(address).pathname);

/** Whether the address itself holds the content, or names some that a page has made. */
export const isDocument = (address: string): boolean => /^(blob|data):/i.test(address);

export const isWebAddress = (address: string): boolean => /^https?:\/\//i.test(address) && URL.canParse(address);

export const haveSameOrigin = (one: string, other: string): boolean =>
  isWebAddress(one) && isWebAddress(other) && new URL(one).origin === new URL(other).origin;
