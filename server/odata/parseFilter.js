/*
 * Compiles a `$filter` text into a predicate by recursive descent over one token array, which the
 * inner functions consume from the front. Parsing goes from the loosest operators down to single
 * operands, and each stage returns a closure from entity to value. Syntax errors and unknown
 * functions are thus refused before an entity is tested.
 */
import { Refusal } from "./Refusal.js";
import { compare, LITERAL, readLiteral } from "./values.js";

/** Nobody writes more, and each costs a few calls of the functions below. */
const DEEPEST = 100;
/**
 * Literals are tried first, so that they are not split into words and signs. The last alternative
 * takes a stray sign as a token, which would otherwise be skipped in silence.
 */
const TOKEN = new RegExp(`(${LITERAL.source})|[A-Za-z_][\\w/]*|\\S`, "g");
/**
 * With null on either side the result is false, so `null le null` is false too.
 */
const ordered = (accepts) => (a, b) => a !== null && b !== null && accepts(compare(a, b));

/** From the loosest to the tightest. */
const OPERATORS = [
  { or: (a, b) => a || b },
  { and: (a, b) => a && b },
  {
    eq: (a, b) => compare(a, b) === 0,
    ne: (a, b) => compare(a, b) !== 0,
    lt: ordered((order) => order < 0),
    le: ordered((order) => order <= 0),
    gt: ordered((order) => order > 0),
    ge: ordered((order) => order >= 0),
  },
];
const FUNCTIONS = {
  substringof: (part, text) => text.includes(part),
  startswith: (text, part) => text.startsWith(part),
  endswith: (text, part) => text.endsWith(part),
  tolower: (text) => text.toLowerCase(),
  toupper: (text) => text.toUpperCase(),
};

/**
 * Turns a `$filter` into a test of one entity.
 *
 * @param readerOf Gives the function that reads a property path from an entity, and refuses unknown paths.
 */
export function parseFilter(text, readerOf) {
  const tokens = [...text.matchAll(TOKEN)].map(([word, literal]) => ({ word, isLiteral: literal !== undefined }));
  const refuse = () => new Refusal(400, `The filter cannot be read: ${text}`);
  const take = (word) => tokens[0]?.word === word && tokens.shift();

  let depth = 0;

  function expression(level = 0) {
    if (level === OPERATORS.length) return operand();
    const first = expression(level + 1);
    const steps = [];
    while (Object.hasOwn(OPERATORS[level], tokens[0]?.word)) {
      steps.push([OPERATORS[level][tokens.shift().word], expression(level + 1)]);
    }
    if (!steps.length) return first;
    // Folds from the left, and reads the right operand even when the left one has already decided
    // the result.
    return (entity) => steps.reduce((value, [operate, next]) => operate(value, next(entity)), first(entity));
  }

  function operand() {
    if (++depth > DEEPEST) throw refuse();
    const result = readOperand();
    depth--;
    return result;
  }

  function readOperand() {
    if (take("(")) return closed(expression());
    if (take("not")) {
      // Takes a single operand, so `not a eq b` means `(not a) eq b`.
      const inner = operand();
      return (entity) => !inner(entity);
    }
    if (!tokens.length) throw refuse();
    const { word, isLiteral } = tokens.shift();
    if (isLiteral) {
      const value = readLiteral(word);
      return () => value;
    }
    if (!take("(")) return readerOf(word);
    if (!Object.hasOwn(FUNCTIONS, word)) throw refuse();
    const parameters = [expression()];
    while (take(",")) parameters.push(expression());
    // Null becomes an empty text and a number its digits, since the functions work on strings.
    return closed((entity) => FUNCTIONS[word](...parameters.map((read) => String(read(entity) ?? ""))));
  }

  function closed(inner) {
    if (!take(")")) throw refuse();
    return inner;
  }

  const test = expression();
  if (tokens.length) throw refuse();
  return test;
}
