import Configuration from "vek/ui/core/Configuration";
import Locale from "vek/ui/core/Locale";
import paths from "vek/ui/loader/paths";
import resources from "vek/ui/loader/resources";
import log from "vek.util.log";
import properties, { type Properties, type PropertiesOptions } from "vek.util.properties";
import strings from "vek.util.strings";

export type UrlInfo = Record<"url" | "prefix" | "ext" | "query" | "hash" | "suffix", string>;

const EXTENSIONS = [".properties", ".kvotextbundle"];
const URL_PARTS = /^([^?#]*)(\.[^./?#]+)((?:\?([^#]*))?(?:#(.*))?)$/;
/** Text files may still be named by the code that the language once had. */
const OLD_CODES: Record<string, string> = { he: "iw", yi: "ji", id: "in" };
const NEW_CODES = Object.fromEntries(Object.entries(OLD_CODES).map(([code, old]) => [old, code]));

/** Whose texts a reader understands better than English ones. */
const NEAR_LOCALES: Record<string, string[]> = {
  no: ["nb"],
  nn: ["no", "nb"],
  nb: ["no"],
  sr: ["sh"],
  zh: ["zh_CN"],
};

/** Texts by key, from a family of files that differ by a locale suffix. */
class ResourceBundle {
  /** Such as de, de_CH or en_US_vektrc. */
  sLocale: string;
  oUrlInfo: UrlInfo;
  bIncludeInfo: boolean;
  aCustomBundles: ResourceBundle[] = [];
  /** The loaded files and their locales, the bundle's own first. */
  aPropertyFiles: Properties[] = [];
  aLocales: string[] = [];
  /** The first load of an asynchronous bundle, while it lasts. */
  _promise?: Promise<ResourceBundle>;
  /** The locales that have a file, where that is known. */
  private readonly fileLocales?: string[];
  /** The keys of which the log has told. */
  private readonly missing = new Set<string>();

  constructor(url: string, locale?: string | Locale, includeInfo = false, isAsync = false, fileLocales?: string[]) {
    this.sLocale = normalize(locale) || normalize(Configuration.current.getLanguage()) || "en";
    this.oUrlInfo = splitUrl(url);
    this.bIncludeInfo = includeInfo;
    this.fileLocales = fileLocales ?? preloadedLocalesOf(url);
    if (!isAsync) {
      this.load(this.sLocale);
      return;
    }
    this._promise = this.loadFirstFile().then(() => {
      delete this._promise;
      return this;
    });
  }

  /** The locales whose files a lookup may use, in order. */
  static fallbackLocales(locale: string, supported?: readonly string[]): string[] {
    return chainFrom(normalize(locale)).filter((step) => !supported?.length || supported.includes(step));
  }

  /** From now on no bundle of the file asks for other locales than these and the empty one. */
  static listLocales(url: string, locales: readonly string[]): void {
    const list = JSON.stringify(["", ...locales.map((locale) => locale.replaceAll("-", "_"))]);
    const modules = paths._resourceNamesOf(url).map((name) => [`${name}.locales`, list]);
    resources.preload({ version: "2.0", modules: Object.fromEntries(modules) });
  }

  /**
   * The text, or the key itself when there is none. Only with `values` is it read as a pattern, so that {0} and quotes
   * mean something.
   */
  getText(key: string, values?: unknown): string;
  getText(key: string, values: unknown, isCustom: boolean): string | undefined;
  getText(key: string, values?: unknown, isCustom = false): string | undefined {
    for (let index = this.aCustomBundles.length - 1; index >= 0; index--) {
      const custom = this.aCustomBundles[index].getText(key, values, true);
      if (custom !== undefined) return custom;
    }
    const found = this.find(key);
    if (found === null) {
      if (isCustom) return undefined;
      this.tellOfMissing(key);
    }
    const text = found !== null && (values || values === 0) ? strings.formatMessage(found, values) : (found ?? key);
    if (!this.bIncludeInfo) return text;
    const originInfo = { source: "Resource Bundle", url: this.oUrlInfo.url, locale: this.sLocale, key };
    return Object.assign(Object(text), { originInfo });
  }

  /** Asks only the file of the bundle's own locale. */
  hasText(key: string): boolean {
    return typeof this.aPropertyFiles[0]?.getProperty(key) === "string";
  }

  /** Adds a bundle whose texts take precedence. */
  _enhance(custom: ResourceBundle): void {
    if (custom instanceof ResourceBundle) this.aCustomBundles.push(custom);
    else {
      log.error(
        "Custom ResourceBundle is either undefined or not an instanceof vek.util.ResourceBundle. Therefore this custom ResourceBundle will be ignored!",
      );
    }
  }

  /** Not where all files failed to load: of that the log has told already. */
  private tellOfMissing(key: string): void {
    if (this.missing.has(key) || !this.aPropertyFiles.some((file) => file.getKeys().length)) return;
    this.missing.add(key);
    log.warning(`There is no text "${key}" in ${this.oUrlInfo.url}`);
  }

  private find(key: string): string | null {
    for (const file of this.aPropertyFiles) {
      const text = file.getProperty(key);
      if (text !== null) return text;
    }
    if (this.aLocales.length === 0) return null;
    for (const locale of chainFrom(this.aLocales[0])) {
      const text = this.aLocales.includes(locale) ? null : this.load(locale).getProperty(key);
      if (text !== null) return text;
    }
    return null;
  }

  private load(locale: string): Properties {
    return this.record(locale, properties(this.requestFor(locale)));
  }

  /** For de_DE that of de, where it is known that there is no other: the first text must not have to wait for it. */
  private async loadFirstFile(): Promise<void> {
    for (const locale of chainFrom(this.sLocale)) {
      const request = this.requestFor(locale);
      this.record(locale, await properties({ ...request, async: true }));
      if (request.url) return;
    }
  }

  private record(locale: string, file: Properties): Properties {
    this.aPropertyFiles.push(file);
    this.aLocales.push(locale);
    return file;
  }

  /** Has no URL for a locale that is known to have no file. */
  private requestFor(locale: string): PropertiesOptions {
    const supported = Configuration.current.getSupportedLanguages();
    if (supported.length && !supported.includes(locale)) return {};
    const { url, prefix, ext, query, hash, suffix } = this.oUrlInfo;
    if (ext === ".properties") {
      const found = this.fileLocaleFor(locale);
      return found === undefined ? {} : { url: prefix + (found && `_${found}`) + suffix };
    }
    if (!locale) return { url, headers: { "Accept-Language": "" } };

    const language = new Locale(locale);
    const parameters = `${query && `${query}&`}vek-language=${language.getVekLogonLanguage()}`;
    const tag = language.toString().replace(/^\w+/, language.getModernLanguage());
    return { url: `${prefix}${ext}?${parameters}${hash && `#${hash}`}`, headers: { "Accept-Language": tag } };
  }

  private fileLocaleFor(locale: string): string | undefined {
    return [locale, ...(NEAR_LOCALES[locale] ?? [])].find((candidate) => this.fileLocales?.includes(candidate) ?? true);
  }
}

/** A library's module lists the locales of each of its text files, and an app's manifest may. */
function preloadedLocalesOf(url: string): string[] | undefined {
  const list = paths
    ._resourceNamesOf(url)
    .map((name) => resources.getPreloaded(`${name}.locales`))
    .find(Boolean);
  return list ? JSON.parse(list as string) : undefined;
}

function splitUrl(url: string): UrlInfo {
  const [, prefix, ext, rest, query = "", hash = ""] = URL_PARTS.exec(url) ?? [];
  if (!EXTENSIONS.includes(ext)) {
    throw new Error(`resource URL '${url}' has unknown type (should be one of ${EXTENSIONS.join(",")})`);
  }
  return { url, prefix, ext, query, hash, suffix: ext + rest };
}

/** A locale as file names spell it; empty for what is none. */
function normalize(given: string | Locale | undefined): string {
  const id = given instanceof Locale ? given.toString() : given;
  if (!Locale.isValid(id)) return "";
  const locale = new Locale(id);
  const language = NEW_CODES[locale.getLanguage()] ?? locale.getLanguage();
  const chinese = language === "zh" ? { Hans: "CN", Hant: "TW" }[locale.getScript() as string] : undefined;
  const region = locale.getRegion() ?? chinese;
  const variant = locale.getVariant() ?? /-(vek(?:trc|psd))(?:-|$)/i.exec(locale.getPrivateUse() ?? "")?.[1];
  return [language, region, region && variant?.replaceAll("-", "_")].filter(Boolean).join("_");
}

/** de_CH, de, en and at last the empty locale; he_IL, he, iw, en and the empty one. */
function chainFrom(locale: string): string[] {
  if (!locale) return [""];
  const shorter = locale.slice(0, Math.max(locale.lastIndexOf("_"), 0));
  const next = locale === "zh_HK" ? "zh_TW" : shorter || OLD_CODES[locale] || (locale === "en" ? "" : "en");
  return [locale, ...chainFrom(next)];
}

export default ResourceBundle;
