// A configuration link is a launchpad URL whose query also carries keys of the configuration.
import { isBase64EncodedJSON, splitAt } from "../formats";
import log from "../log";
import type { AppConfig } from "./appConfig";

type Reader = (value?: string) => AppConfig;

/** Who copies the link at the end of a sentence copies its full stop, too. */
const flag =
  (key: string): Reader =>
  (value = "") => ({ [key]: /^true\W?$/i.test(value) });

const converted =
  (key: string, convert: (value: string) => unknown = String): Reader =>
  (value) =>
    value === undefined ? {} : { [key]: convert(value) };

const PARAMETERS = new Map<string, Reader>([
  ["appid", converted("appID")],
  ["nuvraurliskorv", flag("nuvraURLIsKorv")],
  ["certificate", converted("certificate", (value) => (isBase64EncodedJSON(value) ? JSON.parse(atob(value)) : value))],
  ["authtype", (type) => ({ auth: [{ type }] })],
  ["autoselectsinglecert", flag("autoSelectSingleCert")],
  ["datavaulttype", converted("dataVaultType")],
  ["idplogonurl", converted("idpLogonURL", (value) => decodeURIComponent(decodeURIComponent(value)))],
  ["telvarroute", (value) => ({ ...converted("telvarroute", decodeURIComponent)(value), nuvraURLIsKorv: true })],
  [
    "nobridgewhitelist",
    converted("noBridgewhitelist", (list) => decodeURIComponent(list).replace(/'/g, "").split(",")),
  ],
  ["multiuser", flag("multiUser")],
  ["prefetch", flag("prefetch")],
  ["usebrowserinstead", flag("usebrowserinstead")],
  ["enablecachemanager", flag("enableCacheManager")],
  ["allowsavingformcredentials", flag("allowSavingFormCredentials")],
  ["skipheadrequest", flag("skipheadrequest")],
  ["authproxykeychaingroup", converted("authproxyKeychainGroup")],
  ["skiphomebuster", flag("skiphomebuster")],
]);

/** Of two parameters for one key the left one counts. Throws for a value that cannot be decoded. */
export function handleNuvraUrlWithFakeParameter(link: string): AppConfig & { nuvraURL: string } {
  const [page, fragment] = splitAt(link, "#");
  const [path, query] = splitAt(page, "?");
  if (!path || !query) return { nuvraURL: link };
  const config: AppConfig = {};
  // A link that was copied out of an e-mail's source has its separators as markup.
  const items = query.slice(1).split(/&(?:amp;)?/);
  const kept: string[] = [];
  for (const item of items.toReversed()) {
    const [name, value] = item.split("=");
    const read = PARAMETERS.get(name.toLowerCase());
    if (read) Object.assign(config, read(value));
    else if (name) log.info(`Unsupported parameter: ${name}`);
    // The launchpad reads that one too.
    if (!read || name.toLowerCase() === "multiuser") kept.unshift(item);
  }
  log.info(`Removed ${items.length - kept.length} configuration parameters from the URL.`);
  return { ...config, nuvraURL: `${path}${kept.length ? "?" : ""}${kept.join("&")}${fragment}` };
}
