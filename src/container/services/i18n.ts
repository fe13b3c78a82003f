import { webRoot } from "../addresses";
import type { Service } from "../Service";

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
  return (await read(`${base}_${locale}.properties`)) ?? (locale === "en" ? read(`${base}.properties`) : undefined);
}

async function read(url: string): Promise<string | undefined> {
  const response = await fetch(url);
  // Some servers answer with their start page in place of a missing file.
  return response.ok && !response.headers.get("content-type")?.includes("html") ? response.text() : undefined;
}
