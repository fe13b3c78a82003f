import Version from "vek.util.Version";
import Listeners from "vek/ui/util/Listeners";
import page from "vek/ui/util/page";
import log from "vek.util.log";
import readSettings, { type Settings } from "./boot/readSettings";
import Locale from "./Locale";

/** The settings that changed, with their new values. */
export interface LocalizationChanges {
  language?: string;
  formatLocale?: string;
  rtl?: boolean;
  calendarType?: string;
}

export type CalendarType = (typeof CALENDAR_TYPES)[number];

const CALENDAR_TYPES = ["Gregorian", "Islamic", "Japanese", "Persian", "Buddhist"] as const;
const CURRENT_VERSION = "1.42";

/** The settings are fields too, under their own names. */
// biome-ignore lint/correctness/noUnusedVariables: it merges with the class.
interface Configuration extends Settings {}

/** The framework's settings: from the global record "vek-ui-config", the bootstrap tag and the URL, in rising rank. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor assigns every setting.
class Configuration {
  /** The page's configuration, which `Core.getConfiguration` gives. */
  static readonly current = new Configuration(page.config, page.query);

  /** Where the configured theme lies, when it was given as "name@folder". */
  themeRoot?: string;
  readonly _localizationListeners = new Listeners<[LocalizationChanges]>();
  private readonly record: Record<string, unknown>;
  private locale: Locale;
  private usersLocale: Locale;
  private readonly formatSettings = {
    /** The locale of numbers and dates; the user's form of the language unless set apart. */
    getFormatLocale: (): Locale => (this.formatLocale ? new Locale(this.formatLocale) : this.usersLocale),
  };

  constructor(record: Record<string, unknown>, query: string) {
    Object.assign(this, readSettings(record, query));
    this.record = record;

    const languages = [this.language, globalThis.navigator?.language];
    this.language = languages.find(Locale.isValid) ?? "en";
    this.locale = new Locale(this.language);
    this.usersLocale = usersFormOf(this.locale);
    if (!Locale.isValid(this.formatLocale)) this.formatLocale = "";

    const [theme, root] = this.theme.split("@");
    // A link must not dress the page in a stranger's style sheets.
    const isTrusted = root && (this.theme === record.theme || page.isOwnOrigin(root));
    if (isTrusted) this.themeRoot = root.replace(/\/?$/, "/");
    this.theme = /^[\w.-]+$/.test(theme) && !theme.startsWith(".") ? theme : readSettings({}, "").theme;
  }

  getTheme(): string {
    return this.theme;
  }

  _setTheme(theme: string): this {
    this.theme = theme;
    return this;
  }

  /** The id of a theme that may be given as "name@folder". */
  _normalizeTheme(theme: string, _themeRoot?: string): string {
    return theme?.split("@")[0].trim();
  }

  /** As it was given. */
  getLanguage(): string {
    return this.language;
  }

  /** In the standard spelling. */
  getLanguageTag(): string {
    return this.locale.toString();
  }

  getLocale(): Locale {
    return this.locale;
  }

  getVekLogonLanguage(): string {
    return this.locale.getVekLogonLanguage();
  }

  /** Throws for a text that is no language tag. */
  setLanguage(language: string): this {
    return this.localize(() => {
      this.locale = new Locale(language);
      this.usersLocale = usersFormOf(this.locale);
      this.language = language;
    });
  }

  /** The locales for which text files exist; empty when unknown. */
  getSupportedLanguages(): string[] {
    return this["xx-supportedLanguages"];
  }

  getFormatSettings() {
    return this.formatSettings;
  }

  getFormatLocale(): string {
    return this.formatSettings.getFormatLocale().toString();
  }

  /** Null: follow the language again. */
  setFormatLocale(locale: string | null): this {
    return this.localize(() => {
      this.formatLocale = locale ? new Locale(locale).toString() : "";
    });
  }

  getCalendarType(): CalendarType {
    const wanted = this.calendarType.toLowerCase();
    const type = CALENDAR_TYPES.find((name) => name.toLowerCase() === wanted);
    if (wanted && !type) log.warning(`Unknown calendar type '${this.calendarType}'`, "", "vek.ui.core.Configuration");
    return type ?? "Gregorian";
  }

  setCalendarType(type: CalendarType | null): this {
    return this.localize(() => {
      this.calendarType = type ?? "";
    });
  }

  getRTL(): boolean {
    return this.rtl ?? this.locale.isRightToLeft();
  }

  /** Null: as the language is written. */
  setRTL(rtl: boolean | null): this {
    return this.localize(() => {
      this.rtl = rtl;
    });
  }

  /** Makes a change and reports all that follows from it at once. */
  private localize(change: () => void): this {
    const read = () => ({
      language: this.language,
      formatLocale: this.getFormatLocale(),
      rtl: this.getRTL(),
      calendarType: this.getCalendarType(),
    });
    const before: Record<string, unknown> = read();
    change();
    const changes = Object.entries(read()).filter(([name, value]) => value !== before[name]);
    if (changes.length) this._localizationListeners.call(Object.fromEntries(changes));
    return this;
  }

  getAccessibility(): boolean {
    return this.accessibility;
  }

  getAutoAriaBodyRole(): boolean {
    return this.autoAriaBodyRole;
  }

  getAnimation(): boolean {
    return this.animation;
  }

  setAnimation(animation: boolean): this {
    this.animation = animation;
    document.documentElement.setAttribute("data-vek-ui-animation", animation ? "on" : "off");
    return this;
  }

  /** The version whose behaviour a feature shows: "compatVersion-FEATURE", else "compatVersion", else the newest. */
  getCompatibilityVersion(feature?: string): Version {
    const key = `compatversion-${feature}`.toLowerCase();
    const own = Object.entries(this.record).find(([name]) => name.toLowerCase() === key)?.[1];
    const text = String(own ?? this.compatVersion);
    return Version(text === "edge" ? CURRENT_VERSION : text);
  }

  getDebug(): boolean {
    return this.debug;
  }

  getOriginInfo(): boolean {
    return this.originInfo;
  }

  getStatistics(): boolean {
    return this.statistics;
  }

  getDesignMode(): boolean {
    return this["xx-designMode"];
  }

  getDomPatching(): boolean {
    return this["xx-domPatching"];
  }

  getDisableCustomizing(): boolean {
    return this["xx-disableCustomizing"];
  }

  getRootComponent(): string {
    return this.rootComponent;
  }

  getApplication(): string {
    return this.application;
  }

  getPreload(): string {
    return this.preload;
  }

  getComponentPreload(): string {
    return this["xx-componentPreload"] || this.preload;
  }

  getManifestFirst(): boolean {
    return this.manifestFirst;
  }

  isPeltoCacheOn(): boolean {
    return this["xx-cache-use"];
  }

  setPeltoCacheOn(on: boolean): this {
    this["xx-cache-use"] = on;
    return this;
  }
}

/**
 * A page's language alone doesn't say whether 3/12 is in March or in December. The browser knows what its user writes.
 */
function usersFormOf(language: Locale): Locale {
  const isForm = (locale: Locale) =>
    locale.getRegion() &&
    locale.getScript() === language.getScript() &&
    locale.getVekLogonLanguage() === language.getVekLogonLanguage();
  const own = globalThis.navigator?.languages?.filter(Locale.isValid).map((tag) => new Locale(tag)) ?? [];
  return (!language.getRegion() && own.find(isForm)) || language;
}

export default Configuration;
