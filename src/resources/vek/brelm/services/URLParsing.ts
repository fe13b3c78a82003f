import shellHash, { type ShellHash } from "../shellHash";

const URLParsing = {
  /** Whether the address leads to an app of this launchpad. */
  isIntentUrl(url: string): boolean {
    if (!URL.canParse(url, location.href)) return false;
    const { origin, pathname, hash } = new URL(url, location.href);
    return origin === location.origin && pathname === location.pathname && Boolean(shellHash.parse(hash));
  },

  /** @param url A hash, or a whole address. */
  parseShellHash(url: string): ShellHash | undefined {
    return shellHash.parse(url.slice(url.indexOf("#") + 1));
  },
};

export default URLParsing;
