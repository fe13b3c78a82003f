import type CodeMirror from "vek/ui/thirdparty/codemirror";
import type Lifetime from "vek/ui/util/Lifetime";
import library from "../library";
import codeEditor from "./codeEditor";
import type { Range, Token } from "./places";

interface Listener {
  onFocus(): void;
  onBlur(): void;
  /** The user has changed the text. */
  onEdit(change: CodeMirror.EditorChange): void;
}

/** Changes that the lines are not indented after. What was undone must stay so. */
const KEEPING_INDENTS: unknown[] = ["+delete", "undo", "redo"];
const { ExpressionCategory, ExpressionTokenType } = library;

/** Pasted texts and some keyboards bring blanks of other kinds, which the language refuses. In strings they stay. */
const withPlainBlanks = (text: string) =>
  text.replace(/'(?:\\.|[^'\\])*'?|[^\S \t\n]/gu, (found) => (found.startsWith("'") ? found : " "));

/** The code editor over a text area, for one drawing. Places are counted in characters from the text's start. */
export default class CodeField {
  readonly editor: CodeMirror.Editor;
  private colours: CodeMirror.TextMarker[] = [];
  private errorMark?: CodeMirror.TextMarker;
  /** The text as the listener knows it. */
  private known: string;

  constructor(
    area: HTMLTextAreaElement,
    options: CodeMirror.EditorConfiguration,
    private readonly lifetime: Lifetime,
    listener: Listener,
  ) {
    const isEditable = !options.readOnly;
    const editor = codeEditor.get().fromTextArea(area, {
      mode: "text/quib",
      theme: "vekRUL",
      lineNumbers: false,
      lineWrapping: true,
      viewportMargin: Infinity,
      scrollbarStyle: "null",
      // The other style tells of a word from an on-screen keyboard only when it is finished, or never if the field is left.
      inputStyle: "textarea",
      matchBrackets: isEditable,
      highlightSelectionMatches: isEditable && { showToken: /\w/ },
      styleSelectedText: true,
      smartIndent: true,
      autoCloseBrackets: true,
      indentUnit: 6,
      ...options,
    });
    this.editor = editor;
    this.known = this.text;
    editor.addKeyMap({ Tab: false, "Shift-Tab": false, Esc: false }, true);
    editor.on("focus", () => lifetime.hasEnded || listener.onFocus());
    editor.on("blur", () => lifetime.hasEnded || listener.onBlur());
    editor.on("beforeChange", (_, { origin, from, text, update }) => {
      if (origin === "setValue") return;
      const before = editor.getRange({ line: 0, ch: 0 }, from);
      const inserted = withPlainBlanks(before + text.join("\n")).slice(before.length);
      update?.(undefined, undefined, inserted.split("\n"));
    });
    editor.on("changes", (_, [change]) => {
      // Neither a text from outside nor the indenting below is an edit of the user's.
      if (lifetime.hasEnded || this.text === this.known) return;
      if (!KEEPING_INDENTS.includes(change.origin)) this.indent();
      this.known = this.text;
      listener.onEdit(change);
    });

    // It may have been drawn while hidden, or before its font had come.
    const sizes = lifetime.own(new ResizeObserver(() => lifetime.frame("refresh", () => editor.refresh())));
    sizes.observe(this.node);
    // For an on-screen keyboard the browser makes room for the unseen input, which has no height, and not for the line.
    lifetime.listen(window, "resize", () => {
      if (editor.hasFocus()) lifetime.frame("reveal", () => this.node.scrollIntoView({ block: "nearest" }));
    });
    lifetime.own(() => {
      editor.setOption("highlightSelectionMatches", false);
      // Its timers run until it has lost the focus.
      editor.getInputField().blur();
      editor.toTextArea();
    });
  }

  get node(): HTMLElement {
    return this.editor.getWrapperElement();
  }

  get text(): string {
    return this.editor.getValue();
  }

  /** Shows another text, from which no undoing leads back. */
  set text(text: string) {
    this.known = codeEditor.get().splitLines(text).join("\n");
    this.editor.setValue(text);
    this.editor.clearHistory();
    if (this.editor.hasFocus()) this.editor.execCommand("goDocEnd");
  }

  colour(tokens: (Token & Range)[]): void {
    this.editor.operation(() => {
      for (const mark of this.colours) mark.clear();
      this.colours = tokens
        .filter(({ tokenType }) => tokenType && tokenType !== ExpressionTokenType.whitespace)
        .map(({ tokenType, info, ...range }) => {
          const kind = info?.category === ExpressionCategory.conjunctionOp ? info.category : tokenType;
          return this.mark(range, `vekRULToken-${kind}`);
        });
    });
  }

  /** Underlines and selects the wrong word; without one, takes the line away. */
  markError(range?: Range): void {
    this.errorMark?.clear();
    this.lifetime.cancel("select");
    if (!range) return;
    const { editor } = this;
    this.errorMark = this.mark(range, "vekRULErrorMark");
    const select = () =>
      editor.setSelection(editor.posFromIndex(range.from), editor.posFromIndex(range.to), { scroll: false });
    // While the editor is being left, a selection would take the focus back.
    if (editor.hasFocus()) select();
    else this.lifetime.start("select", 0, select);
  }

  private mark({ from, to }: Range, className: string): CodeMirror.TextMarker {
    const { editor } = this;
    return editor.markText(editor.posFromIndex(from), editor.posFromIndex(to), { className });
  }

  private indent(): void {
    // The third argument, which the package's types lack, also indents a line that is still empty.
    const indentLine = this.editor.indentLine.bind(this.editor) as (line: number, how: string, always: boolean) => void;
    this.editor.operation(() => {
      for (let line = 0; line < this.editor.lineCount(); line++) indentLine(line, "smart", true);
    });
  }
}
