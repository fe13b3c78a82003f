import defineClass, { type Declared } from "vek/ui/base/defineClass";
import InvisibleText from "vek/ui/core/InvisibleText";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import getText from "./helpers/getText";
import InputBase from "./InputBase";
import pasteText from "./input/pasteText";

interface ComboBoxTextField extends Declared<typeof ComboBoxTextField> {
  /** Whether what has just been typed may be completed. */
  _bDoTypeAhead: boolean;
  /** The word that an input method is composing. */
  _sComposed: string;
  /** Whether that has grown last, and may be completed once it is whole. */
  _bIsComposingMore: boolean;
}

/** A text field with an arrow button. */
const ComboBoxTextField = defineClass("vek.m.ComboBoxTextField").extends(
  InputBase,
  {
    library: "vek.m",
    properties: {
      maxWidth: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      showButton: { type: "boolean", defaultValue: true },
    },
    aggregations: { _buttonLabelText: { type: "vek.ui.core.InvisibleText", multiple: false, visibility: "hidden" } },
  },
  {
    init() {
      InputBase.prototype.init.call(this);
      this._bDoTypeAhead = true;
      this._sComposed = "";
      this._bIsComposingMore = false;
      this.setAggregation("_buttonLabelText", new InvisibleText().setText(getText("COMBOBOX_BUTTON")), true);
    },

    /** What the user sees, even if it has not been committed yet. */
    getValue(): string {
      return this._getInputValue();
    },

    onpaste(event: ControlEvent) {
      pasteText(this, event);
    },

    onkeydown(event: ControlEvent) {
      this._bDoTypeAhead = event.keyCode !== KeyCodes.BACKSPACE && event.keyCode !== KeyCodes.DELETE;
    },

    oninput(event: ControlEvent) {
      InputBase.prototype.oninput.call(this, event);
      // Screen keyboards name no keys. Completing would bring back what was deleted, or break a composition. What is pasted
      // is a whole text.
      const { inputType, isComposing, data } = (event.originalEvent ?? {}) as Partial<InputEvent>;
      const input = this._getInput();
      const isAtEnd = input?.selectionStart === input?.value.length;
      const isAdded = /^insert(?!From)/.test(inputType ?? "") && isAtEnd;
      if (inputType) this._bDoTypeAhead = isAdded && !isComposing;
      const composed = (isComposing && data) || "";
      if (composed !== this._sComposed) this._bIsComposingMore = isAdded && !isRestOf(this._sComposed, composed);
      this._sComposed = composed;
    },

    /** Whether the word that has been composed may be completed now. */
    _endComposition(): boolean {
      this._bDoTypeAhead = this._bIsComposingMore;
      this._bIsComposingMore = false;
      this._sComposed = "";
      return this._bDoTypeAhead;
    },
  },
);

/** Whether letters have been deleted. A word that is converted gets shorter, too, and a Korean syllable grows by letters. */
const isRestOf = (former: string, text: string): boolean => former.normalize("NFD").startsWith(text.normalize("NFD"));

declare global {
  interface VekTypes {
    "vek.m.ComboBoxTextField": ComboBoxTextField;
  }
}

export default ComboBoxTextField;
