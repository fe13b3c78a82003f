import Configuration from "../Configuration";

/** As the user's language has it: in Turkish, "ILIK" is "ılık", and "İLİK" another word. */
export default function lowerCase(text: string): string {
  return text.toLocaleLowerCase(Configuration.current.getLanguageTag()).normalize("NFC");
}
