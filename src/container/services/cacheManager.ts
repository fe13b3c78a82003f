// The browser's HTTP cache is the cache. This service remembers what the launchpad put there, to be able to renew it.
import { isOwnPage } from "../addresses";
import { Table } from "../database";
import { run } from "../run";
import type { Service } from "../Service";

const MANIFEST = /\/(manifest\.json|[^/]*cachebuster-info\.json|[^/]*\.appcache)(\?|$)/;

/** The resources by address: for a manifest the text that it had, for all else the time of the visit that used it last. */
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
      await renew(addresses);
    },
    async checkForUpdates() {
      if (run.lifecycleManaged === false) return;
      const entries = await resources.entries();
      let changed = false;
      for (const [manifest, kept] of entries) {
        const text = MANIFEST.test(manifest) && kept !== null ? await readManifest(manifest, "reload") : null;
        if (text === null) continue;
        if (text !== kept) {
          await renewFolder(new URL(".", manifest).href, entries);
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
    for (const { name, initiatorType } of list.getEntries() as PerformanceResourceTiming[]) {
      // What scripts ask for may be an operation, which must not be repeated.
      const isFile = MANIFEST.test(name) || ["script", "link", "css", "img"].includes(initiatorType);
      if (isFile && !isOwnPage(name)) void remember(name);
    }
  });
  observer.observe({ type: "resource", buffered: true });
}

/** What this page has loaded, as it is kept. */
const seen = new Map<string, string | null>();

async function remember(address: string): Promise<void> {
  if (seen.has(address)) return;
  seen.set(address, null);
  const value = MANIFEST.test(address) ? await readManifest(address, "force-cache") : VISIT;
  seen.set(address, value);
  // A page that is left in the meantime can't read its manifest, and the text that an earlier visit kept still holds.
  if (value === null && (await resources.get(address))) return;
  await resources.put(address, value);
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

/** Of the rest, such as pictures of records, most is never shown again. */
async function renewFolder(folder: string, all: [address: string, value: string | null][]): Promise<void> {
  const files = all.filter(([address]) => address.startsWith(folder) && !MANIFEST.test(address));
  const latest = files.reduce((time, [, visit]) => Math.max(time, Number(visit)), 0);
  const [used, others] = [true, false].map((isUsed) =>
    files.filter(([, visit]) => (Number(visit) === latest) === isUsed).map(([address]) => address),
  );
  await resources.delete(...others);
  await renew(used);
}

async function renew(addresses: string[]): Promise<void> {
  const load = async (address: string) => (await fetch(address, { cache: "reload", mode: "no-cors" })).blob();
  await Promise.allSettled(addresses.map(load));
}
