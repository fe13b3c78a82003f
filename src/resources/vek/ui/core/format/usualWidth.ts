/** Wide Latin letters, digits and blanks, and narrow kana: East Asian keyboards write either, and mean the same. */
const OTHER_WIDTHS = /[\u3000\uff01-\uffef]+/g;

/** The text with each letter in its usual width. */
export default function usualWidth(text: string): string {
  return text.replace(OTHER_WIDTHS, (letters) => letters.normalize("NFKC"));
}
