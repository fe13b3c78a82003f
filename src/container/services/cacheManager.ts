// The browser's HTTP cache is the cache. This service remembers what the launchpad put there, to be able to renew it.
import { isOwnPage } from "../addresses";
import { Table } from "../database";
import { run } from "../run";
import type { Service } from "../Service";

const MANIFEST = /\/(manifest\.json|[^/]*cachebuster-info\.json|[^/]*\.appcache)(\?|$)/;

/** The resources by address; for a manifest the text that it had, else null. */
const resources = new Table<string | null>("cache");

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
        const text = kept === null ? null : await readManifest(manifest, "reload");
        if (text === null || text === kept) continue;
        const folder = new URL(".", manifest).href;
        await renew(entries.map(([address]) => address).filter((address) => address.startsWith(folder)));
        await resources.put(manifest, text);
        changed = true;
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

const seen = new Set<string>();

async function remember(address: string): Promise<void> {
  if (seen.has(address)) return;
  seen.add(address);
  await resources.put(address, MANIFEST.test(address) ? await readManifest(address, "force-cache") : null);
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

async function renew(addresses: string[]): Promise<void> {
  const load = async (address: string) => (await fetch(address, { cache: "reload", mode: "no-cors" })).blob();
  await Promise.allSettled(addresses.map(load));
}
