import MessageBundle, { type BundleOptions } from "./MessageBundle";
import parseProperties, { type PropertyTable } from "./parseProperties";

/** The tables that have been read, by file. They stay when a later load fails. */
const known = new Map<string, PropertyTable>();

/** Whose texts a reader understands better than English ones. */
const NEAR_LOCALES: Record<string, string> = { no: "nb", nn: "nb", zh: "zh_CN" };

export default function loadBundle(
  options: BundleOptions,
  locale: string,
  callback?: (bundle: MessageBundle) => void,
): void {
  const bundle = new MessageBundle(options);
  const [language] = locale.split("_");
  const chain = [...new Set([locale, language, NEAR_LOCALES[language] ?? language, "en"])];
  const finish = (texts?: Record<string, string> | null) => {
    for (const link of chain) addTexts(bundle, link, texts?.[link]);
    callback?.(bundle);
  };
  container.exec(finish, () => finish(), "i18n", "getMessages", [chain, bundle.path, bundle.name]);
}

/** Such as "de" or "en_US". Old Android web views tell the device's language in their user agent only. */
export function getUserLocale(): string {
  const { userAgent, userLanguage, language } = navigator as Navigator & { userLanguage?: string };
  const setting = userAgent.match(/android.*\W(\w\w)-\w\w\W/i)?.[1] ?? (userLanguage || language);
  const locale = setting.replace("-", "_").toLowerCase();
  return locale.slice(0, 3) + locale.slice(3).toUpperCase();
}

function addTexts(bundle: MessageBundle, locale: string, text: string | undefined): void {
  const file = `${bundle.path}/${bundle.name}_${locale}.properties`;
  try {
    if (typeof text === "string") known.set(file, parseProperties(text));
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    console.error(`[i18n] ${file}: ${error.message}`);
  }
  const table = known.get(file);
  if (table) bundle.messages[locale] = table;
}
