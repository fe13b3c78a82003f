import usualWidth from "vek/ui/core/format/usualWidth";

/**
 * Japanese keyboards write "＞＝１００", which the language refuses. Names can have such signs, so a text that is valid stays as
 * it is, and so do the strings in the others.
 */
export default function inUsualWidth(text: string, isValid: (text: string) => boolean): string {
  const usual = text.replace(/'(?:\\.|[^'\\])*'?|[^']+/g, (part) => (part.startsWith("'") ? part : usualWidth(part)));
  return usual === text || isValid(text) || !isValid(usual) ? text : usual;
}
