const ESCAPES: Record<string, string> = { "'": "\\u0027", "\\": "\\\\", "\n": "\\n", "\r": "\\r" };
const CHARACTERS = new Map(Object.entries(ESCAPES).map(([character, escaped]) => [escaped, character]));

/** They lead on from a text, as in "'A'or 'B'". With a flag for their letters' case, the browser takes far longer for the rest. */
const JOINERS = ["and", "in", "is", "or", "to"]
  .map((word) => word.replace(/./g, (letter) => `[${letter}${letter.toUpperCase()}]`))
  .join("|");

/** Between two letters, as in "d'Ivoire", or behind a number, as in "5'8". */
const APOSTROPHE = String.raw`(?:(?<=[\p{L}\p{M}])'(?=\p{L})|(?<=\p{N})'(?=[\p{L}\p{N}]))(?!(?:${JOINERS})(?:\s|'[\p{L}\p{N}]))`;

/** What people write between the quotes of a text. */
const shownBody = String.raw`(?:\\.|${APOSTROPHE}|[^'\\])*`;

const STORED = /'(?:\\.|[^'\\])*'?/gs;
const SHOWN = new RegExp(`'${shownBody}'?`, "gsu");
const WITHIN = new RegExp(APOSTROPHE, "gu");

/** Quoted texts of the language. They can hold an apostrophe only by its code, which people neither see nor write. */
const literals = {
  shownBody,

  /** The literal for a value, which may come in quotes already. */
  quote(value: string): string {
    const bare = value.match(/^'(.*)'$/s)?.[1] ?? value;
    return `'${bare.replace(/['\\\n\r]/g, (character) => ESCAPES[character])}'`;
  },

  /** A literal with its characters in place of what `quote` writes for them. */
  unescape: (literal: string): string =>
    literal.replace(/\\(?:u0027|[\\nr])/g, (escaped) => CHARACTERS.get(escaped) ?? escaped),

  /** An expression as people read and write it. Where an apostrophe would be taken for a quote, its code stays. */
  toShown(expression: string): string {
    if (!expression.includes(ESCAPES["'"])) return expression;
    return expression.replace(STORED, (literal) => {
      const shown = literal.replace(/\\(?:u0027|.)/gs, (escaped) => (escaped === ESCAPES["'"] ? "'" : escaped));
      return literals.toStored(shown) === literal ? shown : literal;
    });
  },

  /** Whether what people write ends within the quotes of a text. */
  isOpen: (shown: string): boolean => /^'(?:.*[^'])?$/s.test(shown.match(SHOWN)?.pop() ?? ""),

  /** The expression that somebody has written. One that is stored stays as it is. */
  toStored(shown: string): string {
    // Preparing the search takes a browser longer than a letter may.
    if (!shown.includes("'")) return shown;
    return shown.replace(SHOWN, (literal) => literal.replace(WITHIN, ESCAPES["'"]));
  },
};

export default literals;
