const SPACE = /\s*/y;
const NAME = /[A-Za-z_$][\w$]*/y;
const NUMBER = /(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/iy;
const TEXT = /'(\\.|[^'\\])*'|"(\\.|[^"\\])*"/sy;
const ESCAPES: Record<string, string> = { b: "\b", f: "\f", n: "\n", r: "\r", t: "\t" };
const CONSTANTS = new Map<string, unknown>([
  ["true", true],
  ["false", false],
  ["null", null],
  ["undefined", undefined],
]);

/** Reads the words, literals and records of a binding text from left to right; white space is skipped. */
export default class Scanner {
  constructor(
    readonly text: string,
    public position: number,
  ) {}

  /** Reads what the sticky pattern matches next, if anything. */
  match(pattern: RegExp): string | undefined {
    this.skipSpace();
    pattern.lastIndex = this.position;
    const found = pattern.exec(this.text)?.[0];
    this.position += found?.length ?? 0;
    return found;
  }

  /** Reads the sign if it comes next. */
  take(sign: string): boolean {
    this.skipSpace();
    const found = this.text.startsWith(sign, this.position);
    if (found) this.position += sign.length;
    return found;
  }

  expect(sign: string): void {
    if (!this.take(sign)) this.fail(`"${sign}"`);
  }

  fail(expected: string): never {
    throw new SyntaxError(`Expected ${expected} at position ${this.position} of the binding ${this.text}`);
  }

  readName(): string | undefined {
    return this.match(NAME);
  }

  /** A text, a number or a constant, if one comes next. */
  readLiteral(): { value: unknown } | undefined {
    const text = this.match(TEXT);
    if (text) return { value: text.slice(1, -1).replace(/\\(u[\da-fA-F]{4}|.)/gs, decode) };
    const number = this.match(NUMBER);
    if (number) return { value: Number(number) };
    const start = this.position;
    const name = this.readName() ?? "";
    if (CONSTANTS.has(name)) return { value: CONSTANTS.get(name) };
    this.position = start;
    return undefined;
  }

  /** Entries with commas between them, up to and with the closing sign. */
  readList<One>(closing: string, readEntry: () => One): One[] {
    const entries: One[] = [];
    while (!this.take(closing)) {
      entries.push(readEntry());
      if (this.take(closing)) break;
      if (!this.take(",")) this.fail(`"," or "${closing}"`);
    }
    return entries;
  }

  /** The keys and values of a record whose opening brace has been read. */
  readMembers<Value>(readValue: () => Value): [string, Value][] {
    return this.readList("}", () => {
      const key = this.readName() ?? (this.readLiteral() ?? this.fail("a key")).value;
      this.expect(":");
      return [String(key), readValue()];
    });
  }

  /** Data as JSON has it, but keys need no quotes and single quotes will do. */
  readData(): unknown {
    if (this.take("{")) return Object.fromEntries(this.readMembers(() => this.readData()));
    if (this.take("[")) return this.readList("]", () => this.readData());
    if (this.take("-")) return -Number(this.match(NUMBER) ?? this.fail("a number"));
    return (this.readLiteral() ?? this.fail("a value")).value;
  }

  private skipSpace(): void {
    SPACE.lastIndex = this.position;
    SPACE.test(this.text);
    this.position = Math.max(this.position, SPACE.lastIndex);
  }
}

function decode(_: string, code: string): string {
  return code.length > 1 ? String.fromCharCode(Number.parseInt(code.slice(1), 16)) : (ESCAPES[code] ?? code);
}
