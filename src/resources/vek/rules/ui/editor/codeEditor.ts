import type CodeMirror from "vek/ui/thirdparty/codemirror";
import heldText from "./heldText";
import quibHint from "./quib-hint";
import quibMode from "./quib-mode";

type Editors = typeof CodeMirror;

const PACKAGE = "vek/ui/thirdparty/codemirror";

/** The commands that open the list of suggestions. */
const COMMANDS = ["autocomplete", "enterAutocomplete", "colonAutocomplete"];

let editors: Editors | undefined;

/** The package of the code editor is larger than all else here, so it loads when the first text is opened. */
const codeEditor = {
  get isLoaded(): boolean {
    return !!editors;
  },

  /** Only once it has loaded. */
  get(): Editors {
    return editors as Editors;
  },

  /** Settles in any case: texts can be written without it, and the next call tries again. */
  async load(): Promise<void> {
    const found = await vek.ui.requireAsync<[Editors]>(PACKAGE).catch(() => []);
    if (found[0]) editors ??= teach(found[0]);
  },
};

function teach(found: Editors): Editors {
  quibMode(found);
  heldText.teach(found);
  found.registerHelper("hint", "quib", quibHint);
  for (const command of COMMANDS) {
    Object.assign(found.commands, { [command]: (editor: CodeMirror.Editor) => editor.showHint() });
  }
  return Object.assign(found, { quibHint });
}

export default codeEditor;
