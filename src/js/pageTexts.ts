import Core from "vek/ui/core/Core";
import resources from "vek.util.resources";

/** Filled in by the build, from the files of the first bundle. */
declare const PAGE_LOCALES: string[];

/** A company may add texts of its own in the second bundle. */
const BUNDLES = ["i18n.properties", "i18n.provider.properties"];
const loaded = new Map<string, ReturnType<typeof load>>();

function load(url: string) {
  const fileLocales = url === BUNDLES[0] ? PAGE_LOCALES : undefined;
  return resources({ url, locale: Core.getConfiguration().getLanguage(), fileLocales });
}

export function getLocalizedString(key: string): string {
  for (const url of BUNDLES) {
    const bundle = loaded.get(url) ?? load(url);
    loaded.set(url, bundle);
    const text = bundle.getText(key);
    if (text && text !== key) return text;
  }
  return key;
}

/** Fills every element that names a key in `data-text`. The texts may hold markup. */
export function fillTexts(): void {
  for (const element of document.querySelectorAll<HTMLElement>("[data-text]")) {
    element.innerHTML = getLocalizedString(element.dataset.text ?? "");
  }
}

Object.assign(globalThis, { getLocalizedString });
