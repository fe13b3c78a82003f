// The rule language as the code editor knows it. Colours come from the language's own tokens, not from here.
import CodeMirror from "vek/ui/thirdparty/codemirror";

interface State {
  /** How many lists of conditions are open. */
  depth: number;
  isInString: boolean;
}

CodeMirror.defineMode("quib", ({ indentUnit = 0, tabSize = 4 }) => ({
  startState: (): State => ({ depth: 0, isInString: false }),

  /** Strings are told apart so that brackets in them don't count. */
  token(stream, state: State) {
    if (state.isInString || stream.eat("'")) {
      state.isInString = !stream.match(/^(?:\\.|[^'\\])*'/);
      if (state.isInString) stream.skipToEnd();
      return "string";
    }
    if (stream.match(/^true:/i)) state.depth++;
    else if (stream.eat(";")) state.depth = Math.max(state.depth - 1, 0);
    else if (!stream.eatWhile(/\w/)) stream.next();
    return null;
  },

  indent: (state: State, _textAfter: string, line: string) =>
    state.isInString ? CodeMirror.countColumn(line, null, tabSize) : state.depth * indentUnit,
}));

CodeMirror.defineMIME("text/quib", "quib");
