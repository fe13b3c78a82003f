import antlr from "../lib/antlr3_all_min";
import parseModel from "../lib/parseModel";
import parserTokens from "../lib/parserTokens";
import UlqLexer from "../lib/UlqLexer";

const { ALL, CURRENT, EOF, NAVIGATION } = parserTokens.lib;
const parseModelLib = new parseModel.lib.parseModelLib();

/** By the vocabulary's record of a term. */
const answers = new WeakMap<object, boolean>();

/** Whether a term of the present vocabulary is read as one: keywords can take its words, as in "Number of the Flight". */
export default function readsBack(description: string): boolean {
  const manager = parseModelLib.getModelManger();
  const term = manager.vocaRTServ?.getTerm(manager.vocabulary, description);
  if (!term) return false;
  if (!answers.has(term)) {
    // The lexer keeps its notes in the manager, which belongs to the text being completed.
    const { expression, terms, term: begun } = manager;
    Object.assign(manager, { expression: description, terms: [], term: null });
    answers.set(term, isOneName(description));
    Object.assign(manager, { expression, terms, term: begun });
  }
  return answers.get(term) as boolean;
}

/** The later words of a term are hidden tokens. */
function isOneName(text: string): boolean {
  const lexer = new UlqLexer.lib(new antlr.lib.ANTLRStringStream(text));
  let isBroken = false;
  lexer.reportError = () => {
    isBroken = true;
  };
  const types: number[] = [];
  for (let token = lexer.nextToken(); token.type !== EOF && !isBroken; token = lexer.nextToken()) {
    if (!token.channel && (types.length || (token.type !== ALL && token.type !== CURRENT))) types.push(token.type);
  }
  return !isBroken && types.length === 1 && types[0] === NAVIGATION;
}
