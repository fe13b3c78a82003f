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
      const { inputType, isComposing } = (event.originalEvent ?? {}) as Partial<InputEvent>;
      const input = this._getInput();
      const isAtEnd = input?.selectionStart === input?.value.length;
      if (inputType) this._bDoTypeAhead = /^insert(?!From)/.test(inputType) && !isComposing && isAtEnd;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ComboBoxTextField": ComboBoxTextField;
  }
}

export default ComboBoxTextField;
