import shownRecords from "vek/ui/base/shownRecords";
import conversion from "vek/ui/model/type/conversion";
import ValidateException from "vek/ui/model/ValidateException";
import type InputBase from "../InputBase";
import ownRefusals from "./ownRefusals";
import RefusedText from "./RefusedText";

type LimitedField = InputBase & { getMaxLength?(): number };

/**
 * The most characters that a field takes. Browsers stop the typing there, and would cut what is pasted or dropped without a
 * word. Where the entry can be kept out of the record, it stays whole instead, and is refused. Elsewhere it doesn't come in.
 */
const textLimit = {
  /** After each drawing of the field. */
  watch(field: LimitedField): void {
    if (!limitOf(field)) return;
    field._getInput()?.addEventListener("beforeinput", (event) => {
      const isInserted = /^insertFrom(Paste|Drop)/.test(event.inputType);
      if (isInserted && !textLimit.admit(field, event.data ?? "")) event.preventDefault();
    });
  },

  /** For a text that is about to be inserted as a whole. @returns False if it can't be, of which the user is told. */
  admit(field: LimitedField, text: string): boolean {
    const input = field._getInput();
    const limit = input?.getAttribute("maxlength");
    if (!input || !limit) return true;
    if (ownRefusals.isHeard(field) || isPart(field)) {
      input.removeAttribute("maxlength");
      setTimeout(() => input.setAttribute("maxlength", limit));
      return true;
    }
    const selected = (input.selectionEnd ?? 0) - (input.selectionStart ?? 0);
    if (input.value.length - selected + text.length <= Number(limit)) return true;
    mark(field, input.value);
    for (const type of ["input", "blur"]) {
      input.addEventListener(type, () => textLimit.accept(field), { once: true });
    }
    return false;
  },

  isPassed: (field: LimitedField, text: string): boolean =>
    ownRefusals.isHeard(field) && text.length > (limitOf(field) || Infinity),

  /** @returns Whether the text is too long, and stays out of the record. */
  refuse(field: LimitedField, text: string): boolean {
    if (!textLimit.isPassed(field, text)) {
      textLimit.accept(field);
      return false;
    }
    ownRefusals.keep(field, text, new ValidateException(mark(field, text)));
    return true;
  },

  /** Something else has taken the place of the text. */
  accept(field: InputBase): void {
    refusedTexts.get(field)?.accept();
  },
};

/** Few fields ever have one. */
const refusedTexts = new WeakMap<InputBase, RefusedText>();

/** @returns What the user is told. */
function mark(field: LimitedField, text: string): string {
  const message = conversion.text("TYPE_TEXT_MAX_LENGTH", limitOf(field));
  const refused = refusedTexts.get(field) ?? new RefusedText(field);
  refusedTexts.set(field, refused);
  refused.mark(text, message);
  return message;
}

const limitOf = (field: LimitedField): number => Math.max(field.getMaxLength?.() ?? 0, 0);

/** A part of another field leaves it to that one to refuse its text. */
const isPart = (field: InputBase): boolean => shownRecords.wholeOf(field) !== field;

export default textLimit;
