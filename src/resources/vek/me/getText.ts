/** A text of the library's bundle, in the present language. */
export default function getText(key: string, values?: unknown[]): string {
  return vek.ui.getCore().getLibraryResourceBundle("vek.me").getText(key, values);
}
