import type ResourceBundle from "vek.util.ResourceBundle";
import library from "./library";

/** A text of the library's bundle, in the present language. */
export default function getText(key: string, values?: unknown[]): string {
  return (library.i18nModel.getResourceBundle() as ResourceBundle).getText(key, values);
}
