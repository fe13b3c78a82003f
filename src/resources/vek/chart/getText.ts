/*
 * Looks up texts in a bundle kept per language. The language is read on each call, so a switch
 * takes effect at the next look-up.
 */
import type ResourceBundle from "vek.util.ResourceBundle";
import resources from "vek.util.resources";

const bundles = new Map<string, ResourceBundle>();

/** The library's texts, in the language of the moment. */
export default function getText(key: string): string {
  const locale = vek.ui.getCore().getConfiguration().getLanguage();
  const bundle =
    bundles.get(locale) ?? resources({ url: vek.util.getModulePath("vek.chart", "/i18n/i18n.properties"), locale });
  bundles.set(locale, bundle);
  return bundle.getText(key);
}
