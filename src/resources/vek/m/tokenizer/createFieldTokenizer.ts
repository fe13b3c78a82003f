/*
 * Joins a new tokenizer to a field by a delegate that watches the field's keys. Moving back from
 * the start of the text leads to the tokens, and moving on or typing leads back to the text.
 * Backspace and Delete in the text remove selected tokens.
 */
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type InputBase from "../InputBase";
import Tokenizer from "../Tokenizer";

/** A tokenizer that stands before a field's text. The keys lead from the one to the other. */
export default function createFieldTokenizer(field: InputBase): Tokenizer {
  const tokenizer = new Tokenizer(`${field.getId()}-tokenizer`);
  const isInText = ({ target }: ControlEvent) => target === field._getInput();
  // An end of 0 means that the caret is at the start and nothing is selected.
  const isAtStart = (event: ControlEvent) => isInText(event) && field._getInput()?.selectionEnd === 0;
  tokenizer._bInField = true;
  // Replaces the tokenizer's own way, which would focus the tokenizer itself.
  tokenizer._releaseFocus = () => field.focus();

  field.addDelegate({
    onvekprevious(event: ControlEvent) {
      if (isAtStart(event)) tokenizer.onvekprevious(event);
    },

    onveknext(event: ControlEvent) {
      if (isInText(event) || event.isMarked() || event.keyCode === KeyCodes.ARROW_DOWN) return;
      event.preventDefault();
      field.focus();
    },

    /** The first one only leads to the last token. */
    onvekbackspace(event: ControlEvent) {
      if (isInText(event) && tokenizer.getSelectedTokens().length > 0) tokenizer._removeSelectedTokens();
      else if (isAtStart(event) && field._isChangeable()) tokenizer.onvekprevious(event);
    },

    onvekdelete(event: ControlEvent) {
      if (isInText(event)) tokenizer._removeSelectedTokens();
    },

    onkeydown(event: ControlEvent) {
      const isTyping = event.key?.length === 1 && !event.ctrlKey && !event.metaKey;
      if (isTyping && tokenizer._checkFocus()) field.focus();
    },

    // Otherwise the next Backspace would remove tokens instead of the typed text.
    oninput: () => tokenizer.selectAllTokens(false),
  });
  return tokenizer;
}
