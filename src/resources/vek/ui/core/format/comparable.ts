import usualWidth from "./usualWidth";

/** The text in the form in which others are searched for it, whatever its case and width, and however its accents were typed. */
export default function comparable(text: string): string {
  // The Turkish letters: "istanbul" is İstanbul, and who types "ISPARTA" may mean Isparta.
  return usualWidth(text).toUpperCase().normalize("NFC").replaceAll("İ", "I");
}
