import log from "vek.util.log";

const SCRIPT_SCHEMES = ["javascript:", "vbscript:", "data:"];
/** Complete without a host. */
const HOSTLESS = /^(mailto:|tel:|sms:|data:image\/)/i;

/** Addresses that come from annotations, data and settings. */
const addresses = {
  /** False for one that would run a script, or that is no address. */
  isSafe: (url: string): boolean =>
    URL.canParse(url, location.href) && !SCRIPT_SCHEMES.includes(new URL(url, location.href).protocol),

  openInNewWindow(url: string): void {
    if (admits(url)) window.open(url, "_blank", "noopener");
  },

  openHere(url: string): void {
    if (admits(url)) location.assign(url);
  },

  /** An address of the app's own gets the app's in front; one that is only a hash names another app of the launchpad. */
  resolve(baseUrl: string | undefined, url: string): string {
    if (url.startsWith("#") || url.startsWith(baseUrl ?? "") || url.indexOf("://") > 0 || HOSTLESS.test(url))
      return url;
    return url.startsWith("/") ? baseUrl + url : `${baseUrl}/${url}`;
  },
};

function admits(url: string): boolean {
  const isSafe = url !== "" && addresses.isSafe(url);
  if (!isSafe) log.error("A card refused to open an address", url, "vek.ovp.cards");
  return isSafe;
}

export default addresses;
