import { webRoot } from "../addresses";
import type { Service } from "../Service";

/** Filled in by the build: the property files that the app was built with, relative to the web root. */
declare const TEXT_FILES: string[];

export const i18n: Service<"i18n"> = {
  actions: {
    async getMessages(locales, path, name) {
      const base = new URL(path ? `${path}/${name}` : name, webRoot).href;
      const texts = await Promise.all(locales.map((locale) => readLocale(base, locale)));
      return Object.fromEntries(
        locales.flatMap((locale, index) => (texts[index] == null ? [] : [[locale, texts[index]]])),
      );
    },
  },
};

/** The file without a locale holds the English texts. */
async function readLocale(base: string, locale: string): Promise<string | undefined> {
  return (await read(base, `_${locale}`)) ?? (locale === "en" ? read(base, "") : undefined);
}

/** Of a bundle that the build knows, only the files that it has found; one that was added later is probed. */
function mayExist(base: string, url: string): boolean {
  const known = TEXT_FILES.map((file) => new URL(file, webRoot).href);
  return known.includes(url) || !known.some((other) => other === `${base}.properties` || other.startsWith(`${base}_`));
}

async function read(base: string, suffix: string): Promise<string | undefined> {
  const url = `${base}${suffix}.properties`;
  if (!mayExist(base, url)) return undefined;
  const response = await fetch(url);
  // Some servers answer with their start page in place of a missing file.
  return response.ok && !response.headers.get("content-type")?.includes("html") ? response.text() : undefined;
}
