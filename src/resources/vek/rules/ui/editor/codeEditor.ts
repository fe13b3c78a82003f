import type CodeMirror from "vek/ui/thirdparty/codemirror";
import quibHint from "./quib-hint";
import quibMode from "./quib-mode";

type Editors = typeof CodeMirror;

const PACKAGE = "vek/ui/thirdparty/codemirror";

/** The commands that open the list of suggestions. */
const COMMANDS = ["autocomplete", "enterAutocomplete", "colonAutocomplete"];

let editors: Editors | undefined;

/** The package of the code editor is larger than all else here, so it loads when the first text is opened. */
const codeEditor = {
  get(): Editors {
    editors ??= teach(vek.ui.requireSync<Editors>(PACKAGE));
    return editors;
  },

  /** Called when the user may soon open a text, so that nobody waits for it then. */
  prepare(): void {
    if (!editors)
      vek.ui.require(
        [PACKAGE],
        () => {},
        () => {},
      );
  },
};

function teach(found: Editors): Editors {
  quibMode(found);
  found.registerHelper("hint", "quib", quibHint);
  for (const command of COMMANDS) {
    Object.assign(found.commands, { [command]: (editor: CodeMirror.Editor) => editor.showHint() });
  }
  return Object.assign(found, { quibHint });
}

export default codeEditor;
