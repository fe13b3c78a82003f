import type ResourceBundle from "vek.util.ResourceBundle";
import Core from "vek/ui/core/Core";
import resources from "vek.util.resources";

/** Filled in by the build, from the files in ../i18n. */
declare const LOGON_LOCALES: string[];

const optionsFor = (name: string) => ({ url: `../i18n/${name}`, locale: Core.getConfiguration().getLanguage() });

let logonBundle: ResourceBundle;
/** Few apps have one, so it is asked for only when a text is missing. */
let providerBundle: ResourceBundle | undefined;

/** Comes before all else. The controls' texts are fetched along, because the page would stand still for them later. */
export async function loadTexts(): Promise<void> {
  const own = resources({ ...optionsFor("i18n.properties"), fileLocales: LOGON_LOCALES, async: true });
  [logonBundle] = await Promise.all([own, Core._loadTexts("vek.m")]);
}

/** Gives the key itself when no bundle has it. */
export function getLocalizedString(key: string): string {
  const text = logonBundle.getText(key);
  if (text !== key) return text;
  providerBundle ??= resources(optionsFor("i18n.provider.properties"));
  return providerBundle.getText(key);
}

/** The text of the first key that has one. */
export function findText(...keys: string[]): string | undefined {
  return keys.map(getLocalizedString).find((text, index) => text !== keys[index]);
}

export function formatString(pattern: string, ...values: unknown[]): string {
  return values.reduce<string>((text, value, index) => text.replaceAll(`{${index}}`, () => String(value)), pattern);
}

export const text = (key: string, ...values: unknown[]): string => formatString(getLocalizedString(key), ...values);
