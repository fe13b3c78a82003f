const DIGIT = /\p{Nd}/u;

/** The text with the digits of every script (Arabic, Persian, Devanagari, full-width …) written as 0 to 9. */
export default function latinDigits(text: string): string {
  return text.replace(/(?!\d)\p{Nd}/gu, (digit) => {
    // The digits of a script follow each other from zero to nine, and another set may follow them.
    const code = digit.codePointAt(0) as number;
    let first = code;
    while (DIGIT.test(String.fromCodePoint(first - 1))) first--;
    return String((code - first) % 10);
  });
}
