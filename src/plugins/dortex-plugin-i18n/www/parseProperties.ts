/** A key's or a value's text. Such a table inherits nothing, so "constructor" is a key like any other. */
export type PropertyTable = Record<string, string>;

const ESCAPES: Record<string, string> = { f: "\f", n: "\n", r: "\r", t: "\t" };
const TOKEN = /\\u[0-9a-fA-F]{0,4}|\\.?|(?<separator>[ \t\f]*[:=][ \t\f]*|[ \t\f]+)|[^\\ \t\f:=]+/gs;
/** A line without escapes: nearly every one. */
const PLAIN_LINE = /^([^\\ \t\f:=]*)(?:[ \t\f]*[:=][ \t\f]*|[ \t\f]+|$)([^\\]*)$/s;
const COMMENT = /(?<!\\)[#!].*/s;

/** Reads a property file. An unescaped "#" or "!" starts a comment anywhere in a line, except in a continued one. */
export default function parseProperties(text: string): PropertyTable {
  const table: PropertyTable = Object.create(null);
  const lines = text.split(/\r\n|\r|\n/).map((line) => line.replace(/^[ \t\f]+/, ""));
  for (let index = 0; index < lines.length; index++) {
    const line = lines[index].replace(COMMENT, "");
    if (!line) continue;
    const plain = PLAIN_LINE.exec(line);
    if (plain) {
      table[plain[1]] = plain[2];
      continue;
    }
    let key: string | undefined;
    let buffer = "";
    const tokens = [...line.matchAll(TOKEN)];
    for (const token of tokens) {
      if (token[0] === "\\") {
        tokens.push(...(lines[++index] ?? "").matchAll(TOKEN));
      } else if (key === undefined && token.groups?.separator) {
        key = buffer;
        buffer = "";
      } else {
        buffer += resolveEscape(token[0]);
      }
    }
    table[key ?? buffer] = key === undefined ? "" : buffer;
  }
  return table;
}

function resolveEscape(token: string): string {
  if (token[0] !== "\\") return token;
  if (token[1] !== "u") return ESCAPES[token[1]] ?? token[1];
  if (token.length < 6) throw new SyntaxError(`Incomplete Unicode Escape '${token}'`);
  return String.fromCharCode(Number.parseInt(token.slice(2), 16));
}
