/** A text of the library's bundle, in the present language. */
export default function getText(key: string): string {
  return vek.ui.getCore().getLibraryResourceBundle("vek.tnt").getText(key);
}
