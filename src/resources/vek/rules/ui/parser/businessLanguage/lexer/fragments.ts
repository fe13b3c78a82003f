// The pieces of which tokens are spelled, written like the token rules. They give no token of their own.
const words = `
A B C D E F G H I J K L M N O P Q R S T U V W X Y Z
ANY ARE CONDITIONS COUNT FOLLOWING FROM FUZZY IS LINE LIST MOST NEW NOT NUMBER RECENT SCORE SORTED UNIQUE WITH`;

const ESCAPE = `'\\' ( ( _ )+ | 'u' <hex> <hex> <hex> <hex> | <escaped> )`;

export default {
  ...Object.fromEntries(words.match(/\w+/g)?.map((name) => [name, name.toLowerCase()]) ?? []),
  FALL: "all",
  FOF: "of",
  FWS: "_",
  GROUPED: "group ( ed )?",
  DOT: "'.'",
  SEMICOLON: "';'",
  UNDERSCORE: "'_'",
  OBJECT: "<object>",
  Digit: "<digit>",
  HexDigit: "<hex>",
  UnicodeChar: "<text>",
  EscapeSequence: ESCAPE,
  StringChar: `<text> | ${ESCAPE}`,
} as Record<string, string>;
