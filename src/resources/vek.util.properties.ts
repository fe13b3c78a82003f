import resources from "vek/ui/loader/resources";

export interface PropertiesOptions {
  /** Without one the file starts empty. */
  url?: string;
  headers?: Record<string, string>;
  async?: boolean;
}

const ESCAPES: Record<string, string> = { t: "\t", n: "\n", r: "\r", f: "\f" };
const ENTRY = /^((?:\\.|[^\\=:\s])*)\s*[=:]?[ \t\f]*(.*)$/s;

/** The keys and texts of a ".properties" file. */
class Properties {
  private readonly texts: Map<string, string>;

  constructor(source: string | null = "") {
    this.texts = new Map([...logicalLines(source ?? "")].map(readEntry));
  }

  getProperty(key: string, defaultValue?: string): string | null {
    return this.texts.get(key) ?? defaultValue ?? null;
  }

  getKeys(): string[] {
    return [...this.texts.keys()];
  }
}

/** The lines without comments; one that ends in an unescaped backslash goes on in the next. */
function* logicalLines(source: string): Generator<string> {
  let begun = "";
  for (const raw of source.split(/\r\n|\r|\n/)) {
    const line = raw.replace(/^[ \t\f\ufeff]+/, "");
    if (!begun && (!line || line[0] === "#" || line[0] === "!")) continue;
    if (line.endsWith("\\") && (/\\+$/.exec(line)?.[0].length ?? 0) % 2 === 1) {
      begun += line.slice(0, -1);
    } else {
      yield begun + line;
      begun = "";
    }
  }
  if (begun) yield begun;
}

function readEntry(line: string): [string, string] {
  const [, key = "", text = ""] = ENTRY.exec(line) ?? [];
  return [resolveEscapes(key), resolveEscapes(text)];
}

const resolveEscapes = (text: string) =>
  text.replace(/\\(?:u([\da-fA-F]{4})|(.))/gs, (_match, code, letter) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : (ESCAPES[letter] ?? letter),
  );

/** Loads a ".properties" file. One that can't be read is empty. */
function properties(options: PropertiesOptions & { async: true }): Promise<Properties>;
function properties(options?: PropertiesOptions): Properties;
function properties({ url, headers, async }: PropertiesOptions = {}): Properties | Promise<Properties> {
  const text = url ? resources.loadResource({ url, headers, async, dataType: "text", failOnError: false }) : "";
  return async ? Promise.resolve(text).then((source) => new Properties(source)) : new Properties(text);
}

declare global {
  interface VekUtil {
    properties: typeof properties;
  }
}

vek.util.properties = properties;

export type { Properties };
export default properties;
