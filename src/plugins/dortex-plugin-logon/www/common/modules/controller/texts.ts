import i18n from "../../../../../dortex-plugin-i18n/www/i18n";
import defaults from "./defaults";

/** Gives a reader of the logon's texts, which puts the app's name in place of "{0}". */
export default function loadTexts(loaded: (text: (key: string) => string) => void): void {
  const appName = () => defaults.context?.appName || defaults.context?._defaultAppName || "app";
  i18n.load({ path: "korv/logon/i18n", name: "i18n" }, (bundle) =>
    loaded((key) => bundle.get(key).replaceAll("{0}", appName)),
  );
}
