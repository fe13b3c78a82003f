import InvisibleText from "vek/ui/core/InvisibleText";

const texts = new Map<string, InvisibleText>();

/** The hidden text of a bundle key that all controls refer to by id. It is made on first use and stays. */
export default function sharedText(key: string, library = "vek.m"): InvisibleText {
  const name = `${library}/${key}`;
  const text = texts.get(name) ?? new InvisibleText().toStatic();
  texts.set(name, text);
  const wording = vek.ui.getCore().getLibraryResourceBundle(library).getText(key);
  return text.getText() === wording ? text : text.setText(wording);
}
