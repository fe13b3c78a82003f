import type CodeMirror from "vek/ui/thirdparty/codemirror";
import type { Range, Token } from "./places";

/** What a text is written in. Places are counted in characters from the text's start. */
export interface Field {
  readonly node: HTMLElement;
  /** The node that takes the focus. */
  readonly input: HTMLElement;
  /** Set, it shows another text, from which no undoing leads back. */
  text: string;
  selection: Selection;
  /** The text has changed since the field was left last. */
  shouldValidate: boolean;
  readonly hasFocus: boolean;
  /** Shows several changes at once: after each single one the page would be laid out anew. */
  change(write: () => void): void;
  colour(tokens: (Token & Range)[]): void;
  /** Underlines and selects the wrong word; without one, takes the line away. */
  markError(range?: Range): void;
}

/** The cursor is at the head. */
export interface Selection {
  anchor: number;
  head: number;
}

export interface Listener {
  onFocus(): void;
  onBlur(): void;
  /** The user has changed the text. Only the code editor tells how. */
  onEdit(change?: CodeMirror.EditorChange): void;
}
