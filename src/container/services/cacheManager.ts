// The browser's HTTP cache is the cache. This service remembers what the launchpad put there, to be able to renew it.
import { isOwnPage } from "../addresses";
import { Table } from "../database";
import { run } from "../run";
import type { Service } from "../Service";

const MANIFEST = /\/(manifest\.json|[^/]*cachebuster-info\.json|[^/]*\.appcache)(\?|$)/;
/** An app's parts. What else scripts ask for may be an operation, which must not be repeated. */
const PART = /\.(js|json|xml|properties|css|woff2?)$/;
/** In milliseconds. Each version of an app may bring parts with names of their own, and leave the former ones unused. */
const MONTH = 30 * 24 * 60 * 60 * 1000;

/**
 * The resources by address: for a manifest the text that it had when its folder was last renewed, or null where nobody could
 * read it; for all else the time of the visit that used it last.
 */
const resources = new Table<string | null>("cache");
const VISIT = String(Math.round(performance.timeOrigin));

export const cacheManager: Service<"CacheManager"> = {
  actions: {
    setUrl(url) {
      run.launchpadUrl = url;
    },
    enableCache(enabled) {
      run.cacheEnabled = enabled;
    },
    enableVekPeltoLifecycleManagement(enabled) {
      run.lifecycleManaged = enabled;
    },
    async clearCache() {
      const addresses = await resources.keys();
      await resources.clear();
      await renew(addresses, "reload");
    },
    async checkForUpdates() {
      if (run.lifecycleManaged === false) return;
      const entries = await resources.entries();
      let changed = false;
      for (const [manifest, kept] of entries) {
        const text = MANIFEST.test(manifest) ? await readManifest(manifest, "no-store") : null;
        if (text === null) continue;
        if (text !== kept) {
          const isRenewed = await renewFolder(manifest, entries);
          // The next check tries again.
          if (!isRenewed) continue;
          await resources.put(manifest, text);
        }
        // An app that this page has not opened comes in its new version anyway.
        changed ||= (seen.get(manifest) ?? text) !== text;
        if (seen.has(manifest)) seen.set(manifest, text);
      }
      return changed ? { type: "cacheinvalidated" } : undefined;
    },
  },
};

/** Notes the server's files as a page of the launchpad loads them. */
export function watchResources(): void {
  if (!run.launchpadUrl || isOwnPage(location.href) || run.cacheEnabled === false) return;
  const observer = new PerformanceObserver((list) => {
    for (const { name, initiatorType, transferSize } of list.getEntries() as PerformanceResourceTiming[]) {
      const isFile = MANIFEST.test(name) || PART.test(name) || ["script", "link", "css", "img"].includes(initiatorType);
      if (isFile && !isOwnPage(name)) void remember(name, transferSize > 0);
    }
  });
  observer.observe({ type: "resource", buffered: true });
}

/** What this page has loaded, as it is kept. */
const seen = new Map<string, string | null>();

async function remember(address: string, isFromServer: boolean): Promise<void> {
  if (seen.has(address)) return;
  seen.set(address, null);
  if (!MANIFEST.test(address)) {
    // Of what has been forgotten meanwhile, the browser may have kept a former version.
    const isRenewed = isFromServer || (await resources.get(address)) || (await renew([address], "no-cache"));
    if (isRenewed) await resources.put(address, VISIT);
    return;
  }
  const text = await readManifest(address, "force-cache");
  seen.set(address, text);
  // The other files may still be those of the text that is kept.
  await resources.update(address, (kept) => (kept === undefined ? text : kept));
}

/** Null while it cannot be had; a sign-on page or a hotel's network may answer in its place. */
async function readManifest(address: string, cache: RequestCache): Promise<string | null> {
  const read = async () => {
    const response = await fetch(address, { cache });
    return response.ok ? response.text() : "";
  };
  const [result] = await Promise.allSettled([read()]);
  const text = result.status === "fulfilled" ? result.value : "";
  return /^\s*[^<\s]/.test(text) ? text : null;
}

/**
 * Tells whether all files have arrived. Of the pictures, such as those of records, most are never shown again. The manifest comes
 * last: a page that finds the former one is told of the update.
 */
async function renewFolder(manifest: string, all: [address: string, value: string | null][]): Promise<boolean> {
  const folder = new URL(".", manifest).href;
  const files = all.filter(([address]) => address.startsWith(folder) && !MANIFEST.test(address));
  const latest = files.reduce((time, [, visit]) => Math.max(time, Number(visit)), 0);
  const [used, others] = [true, false].map((isUsed) =>
    files
      .filter(([address, visit]) => latest - Number(visit) <= (PART.test(address) ? MONTH : 0) === isUsed)
      .map(([address]) => address),
  );
  await resources.delete(...others);
  return (await renew(used, "no-cache")) && renew([manifest], "no-cache");
}

async function renew(addresses: string[], cache: RequestCache): Promise<boolean> {
  const load = async (address: string) => (await fetch(address, { cache, mode: "no-cors" })).blob();
  const results = await Promise.allSettled(addresses.map(load));
  return results.every(({ status }) => status === "fulfilled");
}
