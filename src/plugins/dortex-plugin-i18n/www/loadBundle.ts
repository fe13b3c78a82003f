import MessageBundle, { type BundleOptions } from "./MessageBundle";
import parseProperties from "./parseProperties";

export default function loadBundle(
  options: BundleOptions,
  locale: string,
  callback?: (bundle: MessageBundle) => void,
): void {
  const bundle = new MessageBundle(options);
  const chain = [...new Set([locale, locale.split("_")[0], "en"])];
  container.exec(
    (texts?: Record<string, string> | null) => {
      for (const link of chain) addTexts(bundle, link, texts?.[link]);
      callback?.(bundle);
    },
    () => callback?.(bundle),
    "i18n",
    "getMessages",
    [chain, bundle.path, bundle.name],
  );
}

/** Such as "de" or "en_US". Old Android web views tell the device's language in their user agent only. */
export function getUserLocale(): string {
  const { userAgent, userLanguage, language } = navigator as Navigator & { userLanguage?: string };
  const setting = userAgent.match(/android.*\W(\w\w)-\w\w\W/i)?.[1] ?? (userLanguage || language);
  const locale = setting.replace("-", "_").toLowerCase();
  return locale.slice(0, 3) + locale.slice(3).toUpperCase();
}

function addTexts(bundle: MessageBundle, locale: string, text: string | undefined): void {
  if (typeof text !== "string") return;
  try {
    bundle.messages[locale] = parseProperties(text);
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    console.error(`[i18n] ${bundle.path}/${bundle.name}_${locale}.properties: ${error.message}`);
  }
}
