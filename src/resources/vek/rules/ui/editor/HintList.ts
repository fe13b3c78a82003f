import Popup from "vek/ui/core/Popup";
import RenderLoop from "vek/ui/core/RenderLoop";
import type CodeMirror from "vek/ui/thirdparty/codemirror";
import type Lifetime from "vek/ui/util/Lifetime";
import dom from "vek.util.dom";
import getText from "../getText";
import type { Suggestion } from "../parser/businessLanguage/suggestions/SuggestionList";
import codeEditor from "./codeEditor";
import endOfReplaced from "./endOfReplaced";
import places, { type Token } from "./places";
import quibHint from "./quib-hint";

/** The list opens when the user pauses for so many milliseconds. */
const PAUSE = 500;
/** An empty field can have thousands of suggestions, and nobody reads beyond these. */
const MOST_SHOWN = 200;

const WORD_START = /^[\p{L}\p{N}_']/u;

/** By what was typed last. On-screen keyboards tell no keys, so the change of the text decides. */
const TRIGGERS: [typed: RegExp, command: string][] = [
  [/\n *$/, "enterAutocomplete"],
  [/:$/, "colonAutocomplete"],
  [/[\p{L} +\-*/_.]$/u, "autocomplete"],
];

/** The suggestions under an expression field: when they open, how they look, and what a pick does. */
export default class HintList {
  private readonly holder = Object.assign(document.createElement("div"), { className: "vekRULHints" });
  private readonly editors = codeEditor.get();
  private hasMarked = false;
  private readonly popup = new Popup().setShadow(false).setDurations(0, 0);

  constructor(
    private readonly editor: CodeMirror.Editor,
    private readonly lifetime: Lifetime,
    private readonly onOpen: () => void,
    private readonly tokensOf: (text: string) => Token[],
  ) {
    const { Pass } = this.editors;
    this.popup.restoreFocus = false;
    // The focus stays in the field.
    lifetime.listen(this.holder, "mousedown", (event) => event.preventDefault());
    lifetime.own(this.popup);

    editor.setOption("hintOptions", {
      hint: () => this.find(),
      container: this.holder,
      completeSingle: false,
      // Terms have several words, so a blank goes on narrowing the list.
      closeCharacters: /[(),;']/,
      extraKeys: {
        Tab: () => Pass,
        Enter: (_editor: CodeMirror.Editor, list: { pick(): void }) => {
          if (this.hasMarked) return list.pick();
          this.close();
          return Pass;
        },
      },
      // With none, the add-on looks for the row before the first when no row is marked.
      scrollMargin: 1,
      // The popup places the list.
      ...{ moveOnOverlap: false, paddingForScrollbar: false },
    });
    const keys = { "Ctrl-Space": () => this.openAfter(0) };
    editor.addKeyMap(keys, true);
    lifetime.own(() => editor.removeKeyMap(keys));
    codeEditor.listen(editor, lifetime, "endCompletion", () => this.hide());
    codeEditor.listen(editor, lifetime, "keydown", (_, event) => {
      // This Escape is the list's alone: no dialog closes, and no grid cell is left.
      if (event.key === "Escape" && this.isOpen) event.stopPropagation();
    });
    lifetime.own(() => this.close());
  }

  get isOpen(): boolean {
    return this.popup.isOpen();
  }

  /**
   * Replaces a command that is pending. An open list follows the text by itself. None opens once the cursor has moved on,
   * be it only over the closing quote that the editor had set: the next Enter would take the first entry.
   */
  openAfter(milliseconds: number, command = "autocomplete"): void {
    const place = this.editor.getCursor();
    this.lifetime.start("hints", milliseconds, () => {
      const hasMoved = this.editors.cmpPos(place, this.editor.getCursor()) !== 0;
      if (!this.isOpen && !hasMoved && !this.editor.isReadOnly()) this.editor.execCommand(command);
    });
  }

  follow({ origin, text }: CodeMirror.EditorChange): void {
    const typed = origin === "+input" || origin === "*compose" ? text.join("\n") : "";
    const command = origin === "+delete" ? "autocomplete" : TRIGGERS.find(([last]) => last.test(typed))?.[1];
    if (command) this.openAfter(PAUSE, command);
    else this.close();
  }

  close(): void {
    this.lifetime.cancel("hints");
    this.editor.closeHint();
  }

  private find(): CodeMirror.Hints | undefined {
    const found = quibHint(this.editor);
    if (!found) return void this.hide();
    const typed = this.editor.getLine(found.to.line).slice(0, found.to.ch);
    const shown = found.list.slice(0, MOST_SHOWN);
    // Who has finished a word, and presses Enter, wants none of those that could follow.
    const selectedHint = shown.findIndex((entry) => places.begunOf(entry, typed) > 0);
    const hints = { ...found, selectedHint, list: shown.map((entry) => this.describe(entry, typed)) };
    // The add-on measures its container.
    if (!this.holder.isConnected) RenderLoop.getStaticAreaRef().append(this.holder);
    this.editors.on(hints, "shown", () => this.show(found.list.length - hints.list.length));
    this.editors.on(hints, "select", (marked?: unknown) => {
      this.hasMarked = !!marked;
      if (!marked) this.editor.getInputField().removeAttribute("aria-activedescendant");
      for (const row of this.holder.querySelectorAll(".vekRULHint")) {
        row.ariaSelected = String(row.matches(".CodeMirror-hint-active"));
      }
    });
    return hints;
  }

  private describe(entry: Suggestion, typed: string): CodeMirror.Hint {
    const begun = places.begunOf(entry, typed);
    return {
      text: entry.text,
      className: "vekRULHint",
      render(row) {
        const bold = Object.assign(document.createElement("b"), { textContent: entry.text.slice(0, begun) });
        row.appendChild(document.createElement("span")).append(bold, entry.text.slice(begun));
      },
      // The begun words take the entry's spelling, since the vocabulary's case counts.
      hint: (editor, { to }) => {
        const [text, cursor] = [editor.getValue(), editor.indexFromPos(to)];
        const added = begun ? entry.text : entry.completion;
        const end = endOfReplaced(text, cursor, { entry: added, begun }, this.tokensOf);
        const gap = WORD_START.test(text.slice(end)) ? " " : "";
        editor.replaceRange(added + gap, editor.posFromIndex(cursor - begun), editor.posFromIndex(end), "complete");
      },
    };
  }

  private show(hiddenCount: number): void {
    const { holder } = this;
    const field = this.editor.getWrapperElement();
    const list = holder.querySelector("ul") as HTMLElement;
    list.ariaLabel = getText("suggestions");
    list.removeAttribute("aria-expanded");
    holder.dataset.more = hiddenCount ? getText("moreSuggestions", [hiddenCount]) : "";
    dom.syncStyleClass("vekUiSizeCompact", field, holder);
    this.onOpen();
    this.popup.close(0);
    this.popup.setContent(holder).open(0, Popup.Dock.BeginTop, Popup.Dock.BeginBottom, field, "0 4", "fit flip", true);
  }

  private hide(): void {
    this.popup.close(0);
    this.holder.remove();
  }
}
