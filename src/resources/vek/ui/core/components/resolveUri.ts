/** Addresses that do not depend on a base. */
const ABSOLUTE = /^([a-z][a-z\d+.-]*:|\/)/i;

/** Resolves an address against a base, and gives it relative to the page where that can be done. */
function resolveUri(uri: string | URL, base: string | URL): string {
  if (ABSOLUTE.test(String(uri))) return String(uri);
  const page = new URL(document.baseURI);
  const target = new URL(uri, new URL(base, page));
  if (target.protocol !== page.protocol || target.host !== page.host) return target.href;

  const from = page.pathname.split("/").slice(0, -1);
  const to = target.pathname.split("/");
  let shared = 0;
  while (shared < from.length && shared < to.length - 1 && from[shared] === to[shared]) shared++;
  const path = "../".repeat(from.length - shared) + to.slice(shared).join("/");
  return (path && !ABSOLUTE.test(path) ? path : `./${path}`) + target.search + target.hash;
}

export default Object.assign(resolveUri, { isAbsolute: (uri: string): boolean => ABSOLUTE.test(uri) });
