const ESCAPES: Record<string, string> = { "'": "\\u0027", "\\": "\\\\", "\n": "\\n", "\r": "\\r" };
const CHARACTERS = new Map(Object.entries(ESCAPES).map(([character, escaped]) => [escaped, character]));

/** Quoted texts of the language. They can hold an apostrophe only by its code. */
export default {
  /** The literal for a value, which may come in quotes already. */
  quote(value: string): string {
    const bare = value.match(/^'(.*)'$/s)?.[1] ?? value;
    return `'${bare.replace(/['\\\n\r]/g, (character) => ESCAPES[character])}'`;
  },

  /** A literal with its characters in place of what `quote` writes for them. */
  unescape: (literal: string): string =>
    literal.replace(/\\(?:u0027|[\\nr])/g, (escaped) => CHARACTERS.get(escaped) ?? escaped),
};
