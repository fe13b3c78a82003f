/** The text with full-width signs, as East Asian keyboards write them, in their usual form. */
export default function narrowSigns(text: string): string {
  const narrow = text.replace(/[\uff01-\uff5e]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0));
  // Their key for the dash writes the mark that lengthens a vowel.
  return narrow.replace(/(?<=\d)ー(?=\d)/g, "-");
}
