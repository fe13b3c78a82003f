// biome-ignore-all lint/suspicious/noExplicitAny: expressions work on whatever a model holds.
import type Scanner from "./Scanner";

/** Works out a value from the values of the embedded bindings. */
export type Expression = (values: unknown[]) => any;

/** For each operator how tightly it binds, and what it does; the right side is worked out only if it is asked for. */
const BINARY: Record<string, [number, (left: any, right: () => any) => unknown]> = {
  "||": [1, (a, b) => a || b()],
  "&&": [2, (a, b) => a && b()],
  "===": [3, (a, b) => a === b()],
  "!==": [3, (a, b) => a !== b()],
  "<": [4, (a, b) => a < b()],
  "<=": [4, (a, b) => a <= b()],
  ">": [4, (a, b) => a > b()],
  ">=": [4, (a, b) => a >= b()],
  in: [4, (a, b) => a in Object(b())],
  "+": [5, (a, b) => a + b()],
  "-": [5, (a, b) => a - b()],
  "*": [6, (a, b) => a * b()],
  "/": [6, (a, b) => a / b()],
  "%": [6, (a, b) => a % b()],
};
const BINARY_SIGN = /\|\||&&|[=!]==|[<>]=?|in\b|[-+*/%]/y;

const UNARY: Record<string, (value: any) => unknown> = {
  "!": (value) => !value,
  "-": (value) => -value,
  "+": (value) => +value,
  typeof: (value) => typeof value,
};
const UNARY_SIGN = /[-+!]|typeof\b/y;

/** Members that lead from a value to code or to prototypes. */
const FORBIDDEN = /^(constructor|prototype|caller|arguments|__proto__|__(define|lookup)[GS]etter__)$/;

/** Turns the text of an expression into a function, without the help of `eval`. */
export default class ExpressionReader {
  /** All that an expression can name. A layer above may add its own functions. */
  static readonly globals: Record<string, unknown> = {
    ...{ Array, Boolean, Date, JSON, Math, Number, RegExp, String },
    ...{ encodeURIComponent, parseFloat, parseInt, Infinity, NaN },
    isFinite: (value: unknown) => Number.isFinite(Number(value)),
    isNaN: (value: unknown) => Number.isNaN(Number(value)),
  };

  /** @param readBinding Reads the binding after a "$" and tells which of the values will be its own. */
  constructor(
    private readonly scanner: Scanner,
    private readonly readBinding: () => number,
  ) {}

  read(): Expression {
    const condition = this.readBinary(0);
    if (!this.scanner.take("?")) return condition;
    const then = this.read();
    this.scanner.expect(":");
    const otherwise = this.read();
    return (values) => (condition(values) ? then(values) : otherwise(values));
  }

  /** Reads on for as long as the operators bind more tightly than the given one. */
  private readBinary(tightness: number): Expression {
    let result = this.readUnary();
    for (;;) {
      const start = this.scanner.position;
      const [own = 0, apply] = BINARY[this.scanner.match(BINARY_SIGN) ?? ""] ?? [];
      if (own <= tightness) {
        this.scanner.position = start;
        return result;
      }
      const [left, right] = [result, this.readBinary(own)];
      result = (values) => apply(left(values), () => right(values));
    }
  }

  private readUnary(): Expression {
    const sign = this.scanner.match(UNARY_SIGN);
    if (!sign) return this.readAccesses(this.readOperand());
    const operand = this.readUnary();
    return (values) => UNARY[sign](operand(values));
  }

  /** Members and calls. Data that has not arrived yet has no members, and calling one of them gives nothing. */
  private readAccesses(operand: Expression): Expression {
    if (this.scanner.take("(")) {
      const args = this.readList(")");
      return this.readAccesses((values) => operand(values)?.(...args(values)));
    }
    const key = this.readKey();
    if (!key) return operand;
    const args = this.scanner.take("(") && this.readList(")");
    return this.readAccesses((values) => {
      const holder = operand(values);
      const name = String(key(values));
      if (FORBIDDEN.test(name)) throw new TypeError(`An expression may not use the member "${name}"`);
      return args ? holder?.[name](...args(values)) : holder?.[name];
    });
  }

  private readKey(): Expression | undefined {
    if (this.scanner.take("[")) return this.readUpTo("]");
    if (!this.scanner.take(".")) return undefined;
    const name = this.scanner.readName() ?? this.scanner.fail("a name");
    return () => name;
  }

  private readOperand(): Expression {
    const { scanner } = this;
    if (scanner.match(/\$(?=\{)/y)) {
      const index = this.readBinding();
      return (values) => values[index];
    }
    if (scanner.take("(")) return this.readUpTo(")");
    if (scanner.take("[")) return this.readList("]");
    if (scanner.take("{")) {
      const members = scanner.readMembers(() => this.read());
      return (values) => Object.fromEntries(members.map(([key, value]) => [key, value(values)]));
    }
    const literal = scanner.readLiteral();
    if (literal) return () => literal.value;
    const name = scanner.readName() ?? scanner.fail("a value");
    const { globals } = ExpressionReader;
    if (!Object.hasOwn(globals, name)) scanner.fail(`a known name instead of "${name}"`);
    return () => globals[name];
  }

  private readUpTo(closing: string): Expression {
    const inner = this.read();
    this.scanner.expect(closing);
    return inner;
  }

  private readList(closing: string): Expression {
    const entries = this.scanner.readList(closing, () => this.read());
    return (values) => entries.map((entry) => entry(values));
  }
}
