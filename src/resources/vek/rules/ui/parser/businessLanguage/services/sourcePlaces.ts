/** The lexer reads a text in which each line break is one blank, also one of two characters. */
export default {
  /** The text with a line feed for each break: its places are those that the lexer knows. */
  lines: (text: string): string => text.replace(/\r\n?/g, "\n"),

  /** Finds a place of the lexer in the text as it was written. */
  of(text: string): (place: number) => number {
    if (!text.includes("\r\n")) return (place) => place;
    const pairs = Array.from(text.matchAll(/\r\n/g), ({ index }, before) => index - before);
    return (place) => place + pairs.filter((pair) => pair < place).length;
  },
};
