import { webRoot } from "../addresses";
import type { Service } from "../Service";

/** Filled in by the build: the locales of each bundle that it has found, by the bundle's path in the web root. */
declare const TEXT_LOCALES: Record<string, string[]>;

export const i18n: Service<"i18n"> = {
  actions: {
    async getMessages(locales, path, name) {
      const base = new URL(path ? `${path}/${name}` : name, webRoot).href;
      // One that was added later is probed.
      const known = base.startsWith(webRoot) ? TEXT_LOCALES[base.slice(webRoot.length)] : undefined;
      const texts = await Promise.all(locales.map((locale) => readLocale(base, locale, known)));
      return Object.fromEntries(
        locales.flatMap((locale, index) => (texts[index] == null ? [] : [[locale, texts[index]]])),
      );
    },
  },
};

/** The file without a locale holds the English texts. */
async function readLocale(base: string, locale: string, known = [locale, ""]): Promise<string | undefined> {
  const texts = known.includes(locale) ? await read(`${base}_${locale}.properties`) : undefined;
  return texts ?? (locale === "en" && known.includes("") ? read(`${base}.properties`) : undefined);
}

async function read(url: string): Promise<string | undefined> {
  // Without the server, those serve that the browser has kept: most texts are wanted just then, to tell of it.
  const response = await fetch(url).catch(() => fetch(url, { cache: "force-cache" }));
  // Some servers answer with their start page in place of a missing file.
  return response.ok && !response.headers.get("content-type")?.includes("html") ? response.text() : undefined;
}
