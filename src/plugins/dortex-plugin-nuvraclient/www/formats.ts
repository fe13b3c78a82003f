export { isEmail, isUrl, URL_PATTERN } from "../../common/formats";

export function isBase64EncodedJSON(text: string): boolean {
  try {
    return /^\{\p{ASCII}*$/u.test(atob(text));
  } catch {
    return false;
  }
}

/** Gives nothing for a malformed text. */
export function percentDecode(text: string, times = 1): string | undefined {
  try {
    const decoded = decodeURIComponent(text);
    return times > 1 ? percentDecode(decoded, times - 1) : decoded;
  } catch {
    return undefined;
  }
}

/** The text before the first separator, and the rest from the separator on. */
export function splitAt(text: string, separator: string): [string, string] {
  const index = text.indexOf(separator);
  return index < 0 ? [text, ""] : [text.slice(0, index), text.slice(index)];
}

const BUSTER = "korvhomebuster";

/** Makes the address new to every cache. A "?" inside the fragment starts no query. */
export function withBuster(url: string): string {
  const [page, fragment] = splitAt(url, "#");
  const [path, query] = splitAt(page, "?");
  return `${path}?${BUSTER}=${Math.random() * 1e16}${query.replace("?", "&")}${fragment}`;
}

export const withoutBuster = (url: string): string =>
  url.replace(new RegExp(`\\?${BUSTER}=[^&#]*(&?)`), (_, more) => (more ? "?" : ""));
