// What the two error pages share. The native side tells them in the query what has failed.
import onReturn from "../plugins/common/onReturn";
import { isUrl, percentDecode, splitAt, withoutBuster } from "../plugins/dortex-plugin-nuvraclient/www/formats";
import { byId } from "./elements";
import { getLocalizedString } from "./pageTexts";

/** A "+" stands for itself. A parameter without a value is left out. */
export function getGETParameters(): Record<string, string | undefined> {
  const pairs = location.search
    .slice(1)
    .split("&")
    .map((parameter) => splitAt(parameter, "="))
    .map(([name, value]) => [name, percentDecode(value.slice(1))]);
  return Object.fromEntries(pairs.filter(([, value]) => value));
}

export const getPageUrl = () => getGETParameters().failingUrl;

export const getErrorType = () => getGETParameters().errorType ?? "";

const ESCAPES = { "&": "&amp;", ">": "&gt;", "<": "&lt;", "'": "&#x27;", '"': "&quot;", "/": "&#x2F;" };

/** For every value of the query: anyone can link to these pages. */
export const getHTMLEscapedUrl = (text: string): string =>
  text.replace(/[&><'"/]/g, (mark) => ESCAPES[mark as keyof typeof ESCAPES]);

export function updatePageUrl(): void {
  // The key that the client adds against caches is nothing that the user has typed, or could correct.
  byId("pageUrl").innerHTML = getHTMLEscapedUrl(withoutBuster(getPageUrl() ?? ""));
  byId("addressLine").hidden = !getPageUrl();
}

/** `prefix` begins the keys of a title and its description. */
export function showError(prefix: string): void {
  byId("title").innerHTML = getLocalizedString(`${prefix}_TITLE`);
  byId("description").innerHTML = getLocalizedString(`${prefix}_DESCRIPTION`);
  document.title = byId("title").textContent ?? "";
  byId("card").hidden = false;
}

/** Tries the address again, so that nobody has to who has only lost the connection. */
export function retryOnReturn(): void {
  const url = getPageUrl();
  if (!url) return;
  vek.AppPreferences.setPreferenceValue("failingUrl", url);
  // Anyone can link to this page and name any address, even one that would run as a script.
  const failed = container.takeFailedAddress();
  if (isUrl(url)) onReturn(async () => (await failed) === url && container.returnTo(url));
}

// For the scripts that a company adds to the pages.
Object.assign(globalThis, { getGETParameters, getPageUrl, getErrorType, getHTMLEscapedUrl, updatePageUrl });
