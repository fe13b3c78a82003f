import log from "vek.util.log";

const MESSAGE_PARTS = /('')|'((?:[^']|'')*)(?:'|$)|\{(\d+)\s*(?:,[^{}]*)?\}|[{}]/g;

const isFilled = (text: unknown): text is string => typeof text === "string" && text !== "";

/** As many copies of `fill` as bring the text to at least that length. */
const filling = (text: string, fill: string, length: number) =>
  fill ? fill.repeat(Math.max(0, Math.ceil((length - text.length) / fill.length))) : "";

const strings = {
  startsWith: (text: string, prefix: unknown): boolean => isFilled(prefix) && text.startsWith(prefix),

  startsWithIgnoreCase: (text: string, prefix: unknown): boolean =>
    isFilled(prefix) && text.toUpperCase().startsWith(prefix.toUpperCase()),

  endsWith: (text: string, suffix: unknown): boolean => isFilled(suffix) && text.endsWith(suffix),

  endsWithIgnoreCase: (text: string, suffix: unknown): boolean =>
    isFilled(suffix) && text.toUpperCase().endsWith(suffix.toUpperCase()),

  /** A position outside the text means the first character. */
  charToUpperCase(text: string, position = 0): string {
    if (!text) return text;
    const index = position > 0 && position < text.length ? Math.trunc(position) : 0;
    return text.slice(0, index) + text[index].toUpperCase() + text.slice(index + 1);
  },

  /** Adds whole copies of `fill`, so a longer one may overshoot the length. */
  padLeft: (text: string | null | undefined, fill: string, length: number): string =>
    filling(text ?? "", fill, length) + (text ?? ""),

  padRight: (text: string | null | undefined, fill: string, length: number): string =>
    (text ?? "") + filling(text ?? "", fill, length),

  camelCase: (text: string): string => text.replace(/-(.)/g, (_match, letter) => letter.toUpperCase()),

  hyphen: (text: string): string => text.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`),

  escapeRegExp: (text: string): string => text.replace(/[[\]{}()*+?.\\^$|]/g, "\\$&"),

  /** Fills {0}, {1}, … from a list or from the further arguments. Single quotes protect braces; '' is one quote. */
  formatMessage(pattern: string, ...given: unknown[]): string {
    const list = given.length > 1 ? given : (given[0] ?? []);
    const values = Array.isArray(list) ? list : [list];
    return pattern.replace(MESSAGE_PARTS, (match, quote, quoted, index, position) => {
      if (quote) return "'";
      if (quoted !== undefined) {
        const isClosed = match.length === quoted.length + 2;
        if (isClosed ? isInWord(pattern, position, quoted) : /\{\d/.test(quoted)) tellOfApostrophe(pattern);
        return quoted.replaceAll("''", "'");
      }
      if (index) return String(values[Number(index)]);
      throw new Error(`formatMessage: pattern syntax error at pos. ${position}`);
    });
  },

  /** Equal texts give equal codes; different texts may too. */
  hashCode(text: string): number {
    let code = 0;
    for (let index = 0; index < text.length; index++) code = (Math.imul(code, 31) + text.charCodeAt(index)) | 0;
    return code;
  },
};

/** "L'ordre n'est pas" has apostrophes; what is meant to be quoted begins after a blank, or is only a brace. */
const isInWord = (pattern: string, position: number, quoted: string) =>
  /\p{L}/u.test(pattern.charAt(position - 1)) && /\p{L}/u.test(quoted);

const told = new Set<string>();

function tellOfApostrophe(pattern: string): void {
  if (told.has(pattern)) return;
  told.add(pattern);
  log.error(`An apostrophe quotes a part of the text "${pattern}", and is not shown: write ’ or ''`);
}

type Strings = typeof strings;

declare global {
  interface VekUtil extends Strings {}
}

Object.assign(vek.util, strings);

export default strings;
