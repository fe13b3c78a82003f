import log from "vek.util.log";
import bindingInfo, { type BindingInfo, type BindingPart, type Formatter } from "./bindingInfo";
import ExpressionReader, { type Expression } from "./bindingText/ExpressionReader";
import mergeBindings from "./bindingText/mergeBindings";
import NameResolver from "./bindingText/NameResolver";
import Scanner from "./bindingText/Scanner";

/**
 * Gives the binding that a text spells. For any other text: nothing or, if asked to unescape, the plain text.
 * A tolerant parser lists what it can't use in `functionsNotFound` and `unknownKeys` instead of logging it.
 */
export interface Parser {
  (text: string, scope?: object | null, unescaping?: boolean, tolerant?: boolean): BindingInfo | string | undefined;
  escape(text: string): string;
}

const SPECIAL = /[\\{}]/;
const TEXT_PIECE = /(?:\\[\\{}]|[^{])+/y;
const SIMPLE_PATH = /\{[^{}]*\}/y;
const RECORD_START = /\{\s*(?:[\w$]+|'[^']*'|"[^"]*")\s*:/y;
const NAMES_A_PATH = /\b(path|parts)['"]?\s*:/;

/** Keeps a text from being read as a binding. */
function escapeText(text: string): string {
  return SPECIAL.test(text) ? text.replace(/[\\{}]/g, "\\$&") : text;
}

function unescapeText(text: string): string {
  return text.includes("\\") ? text.replace(/\\([\\{}])/g, "$1") : text;
}

/** Reads "{path}" and "{model>path}" as a whole text. */
function simpleParser(text: string, _scope?: object | null, unescaping?: boolean): BindingInfo | string | undefined {
  if (text.startsWith("{") && text.endsWith("}")) return bindingInfo.splitPath({ path: text.slice(1, -1) });
  return unescaping ? unescapeText(text) : undefined;
}

/**
 * Reads any number of bindings within a text: "{model>path}", "{path: 'a', formatter: '.format'}", the expression
 * "{= ${a} > 1}" and its one-time form "{:= ...}". Braces that open none of these are text.
 * @param tolerant Lists what can't be used in `functionsNotFound` and `unknownKeys` instead of logging it.
 * @throws SyntaxError for a broken expression or binding record.
 */
function complexParser(
  text: string,
  scope?: object | null,
  unescaping?: boolean,
  tolerant?: boolean,
): BindingInfo | string | undefined {
  if (!SPECIAL.test(text)) return unescaping ? text : undefined;
  const names = new NameResolver(scope);
  const pieces = readPieces(new Scanner(text, 0), names, unescaping ? unescapeText : String);
  const bindings = pieces.filter((piece) => typeof piece === "object");
  if (bindings.length === 0) {
    const plain = pieces.join("");
    return unescaping || plain !== text ? plain : undefined;
  }
  const info = pieces.length === 1 ? bindings[0] : mergeBindings(bindings, createTextFormatter(pieces));
  info.bindingString = text;
  if (tolerant) {
    if (names.notFound.length) info.functionsNotFound = names.notFound;
    if (names.unknownKeys.length) info.unknownKeys = names.unknownKeys;
  } else {
    for (const name of names.notFound) log.error(`The function ${name} of a binding was not found`, text);
    for (const key of names.unknownKeys) log.error(`A binding has no use for "${key}"`, text);
  }
  return info;
}

function readPieces(scanner: Scanner, names: NameResolver, toText: (raw: string) => string): (BindingInfo | string)[] {
  const pieces: (BindingInfo | string)[] = [];
  while (scanner.position < scanner.text.length) {
    const start = scanner.position;
    const raw = peek(scanner, TEXT_PIECE);
    const piece = raw ? toText(raw) : (readExpression(scanner, names) ?? readBinding(scanner, names));
    if (raw || piece === undefined) scanner.position = start + (raw?.length ?? 1);
    pieces.push(piece ?? "{");
  }
  return pieces;
}

/** Unlike the scanner's own reading, this takes white space as it comes. */
function peek({ text, position }: Scanner, pattern: RegExp): string | undefined {
  pattern.lastIndex = position;
  return pattern.exec(text)?.[0];
}

function readBinding(scanner: Scanner, names: NameResolver): BindingInfo | undefined {
  if (!peek(scanner, RECORD_START)) {
    const simple = scanner.match(SIMPLE_PATH);
    return simple ? (simpleParser(simple) as BindingInfo) : undefined;
  }
  if (!NAMES_A_PATH.test(scanner.text.slice(scanner.position))) return undefined;
  const record = scanner.readData() as BindingInfo;
  return record.path !== undefined || record.parts ? names.resolve(record) : undefined;
}

/** An expression without bindings is worked out at once, as text. */
function readExpression(scanner: Scanner, names: NameResolver): BindingInfo | string | undefined {
  const opening = scanner.match(/\{:?=/y);
  if (!opening) return undefined;
  const bindings: BindingInfo[] = [];
  const spellings: string[] = [];
  const expression = new ExpressionReader(scanner, () => {
    const start = scanner.position;
    const binding = readBinding(scanner, names) ?? scanner.fail("a binding");
    const spelling = scanner.text.slice(start, scanner.position);
    if (!spellings.includes(spelling)) bindings[spellings.push(spelling) - 1] = binding;
    return spellings.indexOf(spelling);
  }).read();
  scanner.expect("}");
  if (bindings.length === 0) return String(evaluate(expression, [], scanner.text));

  const workOut = (...values: unknown[]) => evaluate(expression, values, scanner.text);
  const info = mergeBindings(bindings, Object.assign(workOut, { isExpression: true as const }));
  if (opening === "{:=") for (const part of [info, ...(info.parts as BindingPart[])]) part.mode = "OneTime";
  return info;
}

/** Data that an expression cannot work with must not stop the model's other bindings. */
function evaluate(expression: Expression, values: unknown[], text: string): unknown {
  try {
    return expression(values);
  } catch (error) {
    log.error(`The expression ${text} failed`, error, "vek.ui.base.BindingParser");
    return undefined;
  }
}

function createTextFormatter(pieces: (BindingInfo | string)[]): Formatter {
  let count = 0;
  const textFragments = pieces.map((piece) => (typeof piece === "string" ? piece : count++));
  const format = (...values: unknown[]) =>
    textFragments.map((fragment) => (typeof fragment === "string" ? fragment : values[fragment])).join("");
  return Object.assign(format, { textFragments });
}

/** Reads binding texts. */
const BindingParser = {
  simpleParser: Object.assign(simpleParser, { escape: escapeText }),
  complexParser: Object.assign(complexParser, { escape: escapeText }),
  escape: escapeText,
  /** Not read as the module loads: the sign-on page brings the resolver later. */
  get NO_FUNCTIONS() {
    return NameResolver.NO_FUNCTIONS;
  },
};

export default BindingParser;
