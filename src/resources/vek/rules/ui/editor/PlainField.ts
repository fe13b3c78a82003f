import isComposing from "vek/ui/core/input/isComposing";
import type CodeMirror from "vek/ui/thirdparty/codemirror";
import type Lifetime from "vek/ui/util/Lifetime";
import classOf from "./classOf";
import codeEditor from "./codeEditor";
import type { Field, Listener, Selection } from "./Field";
import type { Range, Token } from "./places";
import withPlainBlanks from "./withPlainBlanks";

/**
 * A text that looks as in the code editor, which need not be there: for those who only read, and until it has loaded.
 * The first focus loads it; what the user has typed and selected by then goes over into it.
 */
export default class PlainField implements Field {
  readonly node = document.createElement("div");
  readonly input = this.node.appendChild(document.createElement("pre"));
  shouldValidate: boolean;
  private known = "";
  private tokens: (Token & Range)[] = [];
  private wrong?: Range;
  private place: Selection = { anchor: 0, head: 0 };
  /** The mouse or the keyboard is in the middle of something. */
  private isInGesture = false;

  /** @param open Called when the code editor can take over. */
  constructor(
    area: HTMLTextAreaElement,
    private readonly options: CodeMirror.EditorConfiguration,
    private readonly lifetime: Lifetime,
    private readonly listener: Listener,
    private readonly open: () => void,
  ) {
    const { node, input } = this;
    const { readOnly, shouldValidate } = options;
    this.shouldValidate = !!shouldValidate;
    node.className = "CodeMirror CodeMirror-wrap vekMInputBaseInner vekRULExpression vekRULPlain";
    input.className = "CodeMirror-line";
    input.role = "textbox";
    input.ariaMultiLine = "true";
    input.dataset.placeholder = area.placeholder;
    if (area.placeholder) input.ariaPlaceholder = area.placeholder;
    if (readOnly) input.ariaReadOnly = "true";
    if (readOnly === "nocursor") input.ariaDisabled = "true";
    else input.tabIndex = 0;
    this.listen();
    if (!readOnly) this.takeInput();
    area.after(node);
    lifetime.own(() => node.remove());
  }

  get hasFocus(): boolean {
    return document.activeElement === this.input;
  }

  get text(): string {
    return this.known;
  }

  set text(text: string) {
    this.known = text.replace(/\r\n?/g, "\n");
    this.tokens = [];
    this.wrong = undefined;
    this.draw();
    this.selection = { anchor: this.known.length, head: this.known.length };
  }

  get selection(): Selection {
    const found = document.getSelection();
    if (!this.hasFocus || !found?.anchorNode || !found.focusNode) return this.place;
    const indexOf = (node: Node, offset: number) => {
      const before = document.createRange();
      before.setStart(this.input, 0);
      before.setEnd(node, offset);
      return textIn(before.cloneContents()).length;
    };
    const [anchor, head] = [indexOf(found.anchorNode, found.anchorOffset), indexOf(found.focusNode, found.focusOffset)];
    return { anchor, head };
  }

  set selection(selection: Selection) {
    this.place = selection;
    if (this.hasFocus) this.select();
  }

  change(write: () => void): void {
    write();
  }

  colour(tokens: (Token & Range)[]): void {
    this.tokens = tokens;
    this.drawAtRest();
  }

  markError(range?: Range): void {
    this.wrong = range;
    if (range) this.place = { anchor: range.from, head: range.to };
    this.drawAtRest();
  }

  private listen(): void {
    const { input, lifetime, listener, options } = this;
    const start = () => {
      this.isInGesture = true;
    };
    const end = () => {
      this.isInGesture = false;
      this.openWhenReady();
    };
    lifetime.listen(input, "mousedown", start);
    lifetime.listen(input, "compositionstart", start);
    lifetime.listen(window, "mouseup", end);
    lifetime.listen(input, "compositionend", end);
    lifetime.listen(input, "focus", () => {
      if (!this.isInGesture) this.select();
      listener.onFocus();
    });
    lifetime.listen(input, "blur", () => {
      // The whole window has lost the focus, or the code editor has taken over.
      if (this.hasFocus || lifetime.hasEnded) return;
      this.draw();
      listener.onBlur();
    });
    lifetime.listen(input, "keydown", (event) => {
      const leave = typeof options.extraKeys === "object" && options.extraKeys.Enter;
      if (event.key !== "Enter" || isComposing(event) || typeof leave !== "function") return;
      event.preventDefault();
      (leave as () => void)();
    });
    // The browser leads only from the labels of its own fields to them.
    lifetime.listen(document, "click", ({ target }) => {
      if ((target as Element).closest?.("label")?.htmlFor === input.id) input.focus();
    });
  }

  private takeInput(): void {
    const { input, lifetime } = this;
    input.spellcheck = false;
    input.setAttribute("contenteditable", "plaintext-only");
    if (!input.isContentEditable && input.contentEditable !== "plaintext-only") input.contentEditable = "true";
    lifetime.listen(input, "input", () => {
      // The last line break only keeps its line open.
      this.known = withPlainBlanks(textIn(input.cloneNode(true)).replace(/\n$/, ""));
      this.node.classList.toggle("vekRULBlank", !this.known);
      this.listener.onEdit();
    });
    lifetime.listen(input, "focus", () => {
      this.openWhenReady();
      codeEditor.load().then(() => this.openWhenReady());
    });
  }

  private openWhenReady(): void {
    if (codeEditor.isLoaded && !this.options.readOnly && this.hasFocus && !this.isInGesture && !this.lifetime.hasEnded)
      this.open();
  }

  /** While the user is in the text, another drawing would take the cursor's place. */
  private drawAtRest(): void {
    if (!this.hasFocus) this.draw();
  }

  private draw(): void {
    const { known, tokens, wrong } = this;
    this.node.classList.toggle("vekRULBlank", !known);
    const ends = [...tokens, ...(wrong ? [wrong] : [])].flatMap(({ from, to }) => [from, to]);
    const cuts = [...new Set([0, ...ends, known.length])].filter((at) => at <= known.length).sort((a, b) => a - b);
    const pieces = cuts.slice(1).map((to, index) => {
      const from = cuts[index];
      const token = tokens.find((each) => each.from <= from && to <= each.to);
      const isWrong = !!wrong && wrong.from <= from && to <= wrong.to;
      const className = [token && classOf(token), isWrong && "vekRULErrorMark"].filter(Boolean).join(" ");
      const text = known.slice(from, to);
      return className ? Object.assign(document.createElement("span"), { className, textContent: text }) : text;
    });
    // A last line break is seen only if something follows it.
    this.input.replaceChildren(...pieces, document.createElement("br"));
  }

  private select(): void {
    const at = (index: number): [Node, number] => {
      const walker = document.createTreeWalker(this.input, NodeFilter.SHOW_TEXT);
      let rest = index;
      while (walker.nextNode()) {
        const { length } = walker.currentNode as Text;
        if (rest <= length) return [walker.currentNode, rest];
        rest -= length;
      }
      return [this.input, 0];
    };
    document.getSelection()?.setBaseAndExtent(...at(this.place.anchor), ...at(this.place.head));
  }
}

/** Browsers write a line break as a character or as an element. */
function textIn(copy: Node): string {
  for (const end of (copy as ParentNode).querySelectorAll("br")) end.replaceWith("\n");
  return copy.textContent ?? "";
}
