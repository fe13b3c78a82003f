import log from "vek.util.log";
import script from "vek.util.script";
import strings from "vek.util.strings";
import xml from "vek.util.xml";
import Configuration from "../Configuration";
import CacheManager from "../cache/CacheManager";
import componentRegistry from "../componentRegistry";
import type View from "./View";
import viewPreprocessors from "./viewPreprocessors";

export interface CacheSettings {
  /** What else the preprocessed XML depends on. */
  keys?: (string | Promise<string>)[];
  /** What preprocessors leave here is stored too, and comes back on a hit. */
  additionalData?: object;
}

interface CachedView {
  componentManifest: string | null;
  additionalData?: object;
  xml: string;
}

interface Owner {
  getManifest(): unknown;
  getMetadata(): { getName(): string };
}

/** A view's preprocessed XML from the persistent cache; on a miss it is produced and stored. */
export default async function loadCached(
  view: View,
  cache: CacheSettings,
  produce: () => Promise<Element>,
): Promise<Element> {
  const owner = componentRegistry.getComponent<Owner>(view._sOwnerId);
  const componentManifest = owner ? JSON.stringify(owner.getManifest()) : null;
  const key = `${await keyOf(view, cache, owner)}(${strings.hashCode(componentManifest ?? "")})`;

  const entry = await CacheManager.get<CachedView>(key).catch((error) => log.info(`The view cache failed: ${error}`));
  const stored = entry && entry.componentManifest === componentManifest ? xml.parseXML(entry.xml) : undefined;
  if (stored?.parseError.errorCode === 0) {
    if (cache.additionalData) script.deepExtend(cache.additionalData, entry?.additionalData);
    return stored.documentElement;
  }

  const root = await produce();
  const additionalData = script.deepCopy(cache.additionalData);
  CacheManager.set(key, { componentManifest, additionalData, xml: xml.serializeXML(root) }).catch(() => {
    // The cache manager has logged it, and the view does without.
  });
  return root;
}

async function keyOf(view: View, cache: CacheSettings, owner?: Owner): Promise<string> {
  const parts = await Promise.all([
    owner?.getMetadata().getName() ?? location.host + location.pathname,
    view.getId(),
    Configuration.current.getLanguageTag(),
    vek.ui.getVersionInfo({ async: true }).then((info) => info?.buildTimestamp),
    ...viewPreprocessors.cacheKeys("XML", view.getPreprocessorInfo(true)),
    ...(cache.keys ?? []),
  ]);
  if (!parts.every(Boolean)) throw new Error("Provided cache keys may not be empty or undefined.");
  return parts.join("_");
}
