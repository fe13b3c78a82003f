import type LocaleData from "../LocaleData";

/** Of the eras since 1868. */
const INITIALS = "MTSHR";

const japaneseEra = {
  INITIALS,

  /** Writes "R9.1.7" and "令和元年5月1日", as forms in Japan have them, as the locale's patterns do: "令和9/1/7", "令和1年5月1日". */
  spellOut(text: string, localeData: LocaleData): string {
    const plain = text.normalize("NFKC").trim();
    if (!/^\p{L}/u.test(plain)) return text;
    const eras = localeData.getEras("Japanese").slice(-INITIALS.length);
    return plain
      .replace(/元(?=[年./-])/, "1")
      .replace(/^[MTSHR](?=\s*\d)/i, (initial) => eras[INITIALS.indexOf(initial.toUpperCase())])
      .replace(/(?<=\d)[.-](?=\d)/g, "/");
  },
};

export default japaneseEra;
