import type { Values } from "../../../types";

interface Token {
  at: number;
  id: string;
  value: string;
}

/** Reads the text form of "$expand" and "$select". */
const Parser = {
  /** @example parseSystemQueryOption("$expand=A($select=x),B") // { $expand: { A: { $select: ["x"] }, B: null } } */
  parseSystemQueryOption(text: string): Values {
    const tokens = new Tokens(text);
    const option = readOption(tokens);
    tokens.expectEnd();
    return option;
  },
};

function readOption(tokens: Tokens): Values {
  const name = tokens.advanceIf("$expand") ?? tokens.advanceIf("$select") ?? tokens.fail("option");
  tokens.advance("=");
  const readPath = () => tokens.advance("PATH");
  if (name === "$select") return { $select: tokens.advanceIf("*") ? ["*"] : tokens.list(",", readPath) };
  const readEntry = () => [readPath(), tokens.advanceIf("(") ? readNestedOptions(tokens) : null];
  return { $expand: Object.fromEntries(tokens.list(",", readEntry)) };
}

function readNestedOptions(tokens: Tokens): Values {
  const options = tokens.list(";", () => readOption(tokens));
  tokens.advance(")");
  return Object.assign({}, ...options);
}

class Tokens {
  private readonly rest: Token[] = [];

  constructor(text: string) {
    const pattern = /([=(),;*]|\$expand|\$select)|[a-zA-Z_\u0080-\uffff][\w/\u0080-\uffff]*/y;
    for (let at = 0; at < text.length; at = pattern.lastIndex) {
      const match = pattern.exec(text);
      if (!match) throw new SyntaxError(`Unknown character '${text[at]}' at ${at}`);
      this.rest.push({ at, id: match[1] ?? "PATH", value: match[0] });
    }
  }

  advance(id: string): string {
    return this.advanceIf(id) ?? this.fail(`'${id}'`);
  }

  advanceIf(id: string): string | undefined {
    return this.rest[0]?.id === id ? this.rest.shift()?.value : undefined;
  }

  list<Item>(separator: string, read: () => Item): Item[] {
    const items = [read()];
    while (this.advanceIf(separator)) items.push(read());
    return items;
  }

  expectEnd(): void {
    if (this.rest.length) this.fail("end of input");
  }

  fail(expected: string): never {
    const [next] = this.rest;
    throw new SyntaxError(
      `Expected ${expected} but instead saw ${next ? `'${next.value}' at ${next.at}` : "end of input"}`,
    );
  }
}

export default Parser;
