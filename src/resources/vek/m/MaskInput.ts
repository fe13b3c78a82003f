import defineClass, { type Declared } from "vek/ui/base/defineClass";
import showing from "vek/ui/base/showing";
import ParseException from "vek/ui/model/ParseException";
import conversion from "vek/ui/model/type/conversion";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import InputBase from "./InputBase";
import keepCellsApart from "./input/keepCellsApart";
import ownRefusals from "./input/ownRefusals";
import MaskedText from "./mask/MaskedText";

interface MaskInput extends Declared<typeof MaskInput> {
  /** None while there is no mask. */
  _oMaskedText?: MaskedText;
}

const BUILT_IN_RULES: [symbol: string, regex: string][] = [
  ["9", "[0-9]"],
  ["a", "[A-Za-z]"],
];

/** A field for a text of a fixed shape, such as an article number. It shows its mask while it has the focus. */
const MaskInput = defineClass("vek.m.MaskInput").extends(
  InputBase,
  {
    library: "vek.m",
    properties: {
      /** "9" stands for a digit, "a" for a letter, and the symbols of the rules for theirs; the rest is fixed. */
      mask: { type: "string" },
      /** The character that marks a gap. A value that is not complete holds it too, and reaches no model. */
      placeholderSymbol: { type: "string", defaultValue: "_" },
    },
    aggregations: { rules: { type: "vek.m.MaskInputRule", singularName: "rule" } },
  },
  {
    onBeforeRendering() {
      InputBase.prototype.onBeforeRendering.call(this);
      this._initMask();
      if (this._sDomValue !== undefined) this._oMaskedText?.load(this._sDomValue);
    },

    onAfterRendering() {
      InputBase.prototype.onAfterRendering.call(this);
      if (!this._bCheckDomValue) this._showValue();
    },

    _initMask(): void {
      const own = this.getRules().map((rule) => [rule.getMaskFormatSymbol(), rule.getRegex()] as const);
      const rules = new Map([...BUILT_IN_RULES, ...own]);
      const slots = this.getMask()
        .split("")
        .map((symbol) => (rules.has(symbol) ? new RegExp(`^(?:${rules.get(symbol)})$`) : symbol));
      this._oMaskedText = slots.length > 0 ? new MaskedText(slots, this.getPlaceholderSymbol()[0] ?? "_") : undefined;
    },

    setValue<This>(this: This, value?: string | number | null): This {
      InputBase.prototype.setValue.call(this, value);
      (this as MaskInput)._showValue();
      return this;
    },

    /** What the field shows without the focus. */
    _getShownText(): string {
      return this.getValue();
    },

    /** Puts the value into the mask. @returns What is edited: a text that does not fit stays as it is. */
    _loadMask(): string {
      const text = this._getShownText();
      return this._oMaskedText?.load(text) ? this._oMaskedText.toString() : text;
    },

    _showValue(): void {
      this._oMaskedText?.forgetSteps();
      const isEditing = this._isChangeable() && this._getInput() === document.activeElement;
      this._synchronizeInput(isEditing ? this._loadMask() : this._getShownText());
    },

    /** The mask has its own steps. */
    _writeText(input: HTMLInputElement, shown: string): void {
      input.value = shown;
    },

    _synchronizeInput(text: string): void {
      this._setInputText(text);
      this._bCheckDomValue = false;
    },

    /** What lacks a character, or doesn't fit, stays in the field, and out of a bound model. */
    _takeShownText(): boolean {
      if (!this._isChangeable() || this._showsLastValue()) return false;
      const text = this._getInputValue();
      if (!this._fits(text)) this._refuse(text);
      else {
        ownRefusals.accept(this, text);
        InputBase.prototype._takeShownText.call(this);
      }
      return true;
    },

    _fits(text: string): boolean {
      const mask = text ? this._oMaskedText : undefined;
      return !mask || (mask.load(text) && mask.isComplete());
    },

    _refuse(text: string): void {
      ownRefusals.keep(this, text, new ParseException(conversion.text("TYPE_VALUE_INVALID")));
      this._bCheckDomValue = false;
    },

    _enterAgain(text: string): void {
      if (this._fits(text)) {
        InputBase.prototype._enterAgain.call(this, text);
        return;
      }
      showing.aside(() => this._refuse(text));
      this._showValue();
    },

    _dropText(): void {
      this._showValue();
    },

    _showsMask(): boolean {
      return this._getInput()?.value === this._oMaskedText?.toString();
    },

    /** A mask without anything in it is no text. */
    _getInputValue(value?: string | null): string {
      const isBlank = (value ?? null) === null && this._oMaskedText?.isEmpty() && this._showsMask();
      return isBlank ? "" : InputBase.prototype._getInputValue.call(this, value);
    },

    _showsLastValue(): boolean {
      const isUntouched = !this._bCheckDomValue && this._showsMask();
      return !this._getInput() || isUntouched || this._getInputValue() === this._getShownText();
    },

    onfocusin(event: ControlEvent) {
      InputBase.prototype.onfocusin.call(this, event);
      if (event.target !== this._getInput() || !this._showsLastValue()) return;
      const wasSelected = this.getSelectedText() !== "";
      this._showValue();
      if (wasSelected) this._doSelect();
      this._moveToFirstGap();
    },

    ontap(event: ControlEvent) {
      InputBase.prototype.ontap.call(this, event);
      if (event.target === this._getInput()) this._moveToFirstGap();
    },

    _moveToFirstGap(): void {
      const start = this._oMaskedText?.nextOpen(0) ?? 0;
      if (this._getInputValue() === "") this.selectText(start, start);
    },

    oninput(event: ControlEvent) {
      InputBase.prototype.oninput.call(this, event);
      const edit = (event.originalEvent ?? {}) as InputEvent;
      if (!event.isMarked("invalid") && !edit.isComposing) this._applyMask(edit);
    },

    onpaste(event: ControlEvent) {
      keepCellsApart(event);
    },

    oncompositionend(event: ControlEvent) {
      if (this._isChangeable()) this._applyMask({ data: (event.originalEvent as CompositionEvent).data });
    },

    _applyMask(edit: { data?: string | null; inputType?: string }): void {
      const [input, mask] = [this._getInput(), this._oMaskedText];
      if (!input || !mask) return;
      const end = input.selectionEnd ?? input.value.length;
      const caret = mask.undoably(() => mask.follow(input.value, end, edit));
      if (caret === undefined) return;
      this._setInputText(mask.toString());
      this.selectText(caret, caret);
    },

    onkeydown(event: ControlEvent) {
      const { ctrlKey, metaKey, shiftKey, altKey, keyCode } = event;
      const isUndo = keyCode === KeyCodes.Z && (ctrlKey || metaKey) && !shiftKey && !altKey;
      const mask = isUndo && event.target === this._getInput() && this._isChangeable() && this._oMaskedText;
      const caret = mask ? mask.undo() : undefined;
      if (!mask || caret === undefined) return;
      event.preventDefault();
      this._beginTyping();
      this._setInputText(mask.toString());
      this.selectText(caret, caret);
    },

    onvekescape(event: ControlEvent) {
      const takeBack = () => InputBase.prototype.onvekescape.call(this, event);
      if (this._oMaskedText) this._oMaskedText.undoably(takeBack);
      else takeBack();
    },

    /** A field that is disabled loses the focus without a word, and would keep its empty mask. */
    _leave(): boolean {
      const hasLeft = InputBase.prototype._leave.call(this);
      if (this._showsLastValue()) this._showValue();
      return hasLeft;
    },

    onfocusout(event: ControlEvent) {
      InputBase.prototype.onfocusout.call(this, event);
      if (this._showsLastValue()) this._synchronizeInput(this._getShownText());
      else if (this._getInputValue() === "") this._setInputText("");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.MaskInput": MaskInput;
  }
}

export default MaskInput;
