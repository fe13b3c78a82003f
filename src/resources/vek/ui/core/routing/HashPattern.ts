export type HashArguments = Record<string, string | Record<string, string> | undefined>;
export type HashParameters = Record<string, unknown>;

interface Part {
  name: string;
  isOptional: boolean;
}

/** A part with the slash before it: "{name}" or ":name:". "{rest*}" goes across slashes, "{?query}" takes the query. */
const PART = /(\/?)(?:\{([^}]+)\}|:([^:/]+):)/g;

/** A route's pattern, such as "orders/{id}/:tab:": reads the arguments from a hash, and writes the hash for them. */
export default class HashPattern {
  readonly _sPattern: string;
  readonly _aParts: Part[] = [];
  readonly _rMatcher: RegExp;

  constructor(pattern: string) {
    this._sPattern = pattern;
    const bare = pattern.replace(/^\/|\/$/g, "");
    let source = "";
    let position = 0;
    for (const { 0: whole, 1: slash, 2: required, 3: optional, index } of bare.matchAll(PART)) {
      const name = required ?? optional;
      const value = name.startsWith("?") ? "/?\\?(.*)" : `${slash}(${name.endsWith("*") ? ".+?" : "[^/?]+"})`;
      source += escaped(bare.slice(position, index)) + (optional ? `(?:${value})?` : value);
      position = index + whole.length;
      this._aParts.push({ name, isOptional: !required });
    }
    this._rMatcher = new RegExp(`^/?${source}${escaped(bare.slice(position))}/?$`, "i");
  }

  match(hash: string): HashArguments | null {
    const values = this._rMatcher.exec(hash);
    if (!values) return null;
    return Object.fromEntries(this._aParts.map(({ name }, index) => [name, read(name, values[index + 1])]));
  }

  /** Throws when a required part has no value. A query is given as a record, under its name with or without "?". */
  write(parameters: HashParameters = {}): string {
    return this._sPattern.replace(PART, (_whole, slash: string, required?: string, optional?: string) => {
      const name = (required ?? optional) as string;
      const value = parameters[name] ?? parameters[name.replace(/^\?|\*$/, "")] ?? "";
      const text = name.startsWith("?") ? queryOf(value) : String(value);
      if (!text && required) throw new Error(`The segment {${name}} is required.`);
      if (!text) return "";
      if (name.startsWith("?")) return `?${text}`;
      return slash + (name.endsWith("*") ? text.split("/") : [text]).map(encodeURIComponent).join("/");
    });
  }
}

/** What has no value is left out: read again, it would be the text "undefined". */
function queryOf(value: unknown): string {
  if (typeof value === "string") return String(new URLSearchParams(value));
  const given = Object.entries(value as object).filter(([, one]) => one !== undefined && one !== null);
  return String(new URLSearchParams(given.map(([name, one]) => [name, String(one)])));
}

/** Matches a literal text, also where the browser has encoded its blanks and accents in the address. */
function escaped(text: string): string {
  return text
    .replace(/[\\^$.*+?()[\]{}|]/g, "\\$&")
    .replace(/[ "<>`]|[^\p{ASCII}]/gu, (character) => `(?:${character}|${encodeURIComponent(character)})`);
}

function read(name: string, text: string | undefined): HashArguments[string] {
  if (text === undefined) return undefined;
  if (name.startsWith("?")) return Object.fromEntries(new URLSearchParams(text));
  try {
    return decodeURIComponent(text);
  } catch (error) {
    // A lone "%" in a hand-typed address means itself.
    if (error instanceof URIError) return text;
    throw error;
  }
}
