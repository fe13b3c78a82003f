// The rule language as the code editor knows it. Colours come from the language's own tokens, not from here.
import type CodeMirror from "vek/ui/thirdparty/codemirror";
import literals from "../parser/businessLanguage/services/literals";

const END_OF_STRING = new RegExp(`^${literals.shownBody}'`, "u");

interface State {
  /** How many lists of conditions are open. */
  depth: number;
  isInString: boolean;
}

const createMode = (editors: typeof CodeMirror, { indentUnit = 0, tabSize = 4 }: CodeMirror.EditorConfiguration) => ({
  startState: (): State => ({ depth: 0, isInString: false }),

  /** Strings are told apart so that brackets in them don't count. */
  token(stream: CodeMirror.StringStream, state: State) {
    if (state.isInString || stream.eat("'")) {
      state.isInString = !stream.match(END_OF_STRING);
      if (state.isInString) stream.skipToEnd();
      return "string";
    }
    if (stream.match(/^true:/i)) state.depth++;
    else if (stream.eat(";")) state.depth = Math.max(state.depth - 1, 0);
    else if (!stream.eatWhile(/\w/)) stream.next();
    return null;
  },

  indent: (state: State, _textAfter: string, line: string) =>
    state.isInString ? editors.countColumn(line, null, tabSize) : state.depth * indentUnit,
});

export default function quibMode(editors: typeof CodeMirror): void {
  editors.defineMode("quib", (configuration) => createMode(editors, configuration));
  editors.defineMIME("text/quib", "quib");
}
