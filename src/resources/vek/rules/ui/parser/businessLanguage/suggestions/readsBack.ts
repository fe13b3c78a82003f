import antlr from "../lib/antlr3_all_min";
import parseModel from "../lib/parseModel";
import parserTokens from "../lib/parserTokens";
import UlqLexer from "../lib/UlqLexer";

const { ALL, CURRENT, EOF, EQ_SIGN, NAVIGATION } = parserTokens.lib;
const parseModelLib = new parseModel.lib.parseModelLib();

/** By the vocabulary, and the text. */
const answers = new WeakMap<object, Map<string, boolean>>();

/**
 * Whether a term of the present vocabulary, or an attribute's name, is read as one: keywords can take its words, as in
 * "Number of the Flight".
 */
export default function readsBack(text: string): boolean {
  const manager = parseModelLib.getModelManger();
  const service = manager.vocaRTServ;
  if (!service) return false;
  const known = answers.get(service) ?? new Map<string, boolean>();
  answers.set(service, known);
  const key = `${manager.vocabulary} ${text}`;
  if (!known.has(key)) {
    // The lexer keeps its notes in the manager, which belongs to the text being completed.
    const { expression, terms, term } = manager;
    Object.assign(manager, { expression: text, terms: [], term: null });
    known.set(key, isOneName(text));
    Object.assign(manager, { expression, terms, term });
  }
  return known.get(key) as boolean;
}

/** The later words of a term are hidden tokens. Some keywords show only with what follows: "number" may go on "of". */
function isOneName(text: string): boolean {
  const lexer = new UlqLexer.lib(new antlr.lib.ANTLRStringStream(`${text} =`));
  let isBroken = false;
  lexer.reportError = () => {
    isBroken = true;
  };
  const types: number[] = [];
  for (let token = lexer.nextToken(); token.type !== EOF && !isBroken; token = lexer.nextToken()) {
    if (!token.channel && (types.length || (token.type !== ALL && token.type !== CURRENT))) types.push(token.type);
  }
  return !isBroken && types.join() === [NAVIGATION, EQ_SIGN].join();
}
