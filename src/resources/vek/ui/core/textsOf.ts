/** The function that gives a library's texts, in the language of the moment. */
export default function textsOf(library: string): (key: string, values?: unknown[]) => string {
  return (key, values) => vek.ui.getCore().getLibraryResourceBundle(library).getText(key, values);
}
