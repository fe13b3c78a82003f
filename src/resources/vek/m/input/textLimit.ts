import shownRecords from "vek/ui/base/shownRecords";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import conversion from "vek/ui/model/type/conversion";
import ValidateException from "vek/ui/model/ValidateException";
import type InputBase from "../InputBase";
import ownRefusals from "./ownRefusals";
import RefusedText from "./RefusedText";

type LimitedField = InputBase & { getMaxLength?(): number };

/**
 * The most that a field for a text takes: so many characters, and one cell of a table. Browsers stop the typing there, but would
 * cut what is pasted or dropped, and make one text of several cells, without a word. Where the entry can be kept out of the
 * record, it stays whole instead, and is refused. Elsewhere it doesn't come in.
 */
const textLimit = {
  /** After each drawing of the field. */
  watch(field: LimitedField): void {
    const input = limitOf(field) ? field._getInput() : null;
    if (!input) return;
    input.addEventListener("beforeinput", (event) => {
      const isInserted = /^insertFrom(Paste|Drop)/.test(event.inputType);
      if (isInserted && !textLimit.admit(field, event.data ?? "")) event.preventDefault();
    });
    admitComposed(field, input);
  },

  /** For a text that is about to be inserted as a whole. @returns False if it can't be, of which the user is told. */
  admit(field: LimitedField, text: string): boolean {
    const input = field._getInput();
    const limit = input?.getAttribute("maxlength");
    if (!input) return true;
    if (canRefuse(field)) {
      input.removeAttribute("maxlength");
      if (limit) setTimeout(() => input.setAttribute("maxlength", limit));
      return true;
    }
    const selected = (input.selectionEnd ?? 0) - (input.selectionStart ?? 0);
    const isFit = input.value.length - selected + text.length <= Number(limit ?? Infinity);
    if (isFit && !isOfCells(field, text, input.value)) return true;
    mark(field, input.value, isFit ? explainCells() : explainLimit(field));
    for (const type of ["input", "blur"]) {
      input.addEventListener(type, () => textLimit.accept(field), { once: true });
    }
    return false;
  },

  isPassed: (field: LimitedField, text: string): boolean => faultOf(field, text) !== undefined,

  /** @returns Whether the text is too much, and stays out of the record. */
  refuse(field: LimitedField, text: string): boolean {
    const fault = faultOf(field, text);
    if (fault === undefined) {
      textLimit.accept(field);
      return false;
    }
    mark(field, text, fault);
    ownRefusals.keep(field, text, new ValidateException(fault));
    return true;
  },

  /** Something else has taken the place of the text. */
  accept(field: InputBase): void {
    refusedTexts.get(field)?.accept();
  },
};

/** Browsers would cut a word only once it is whole, and the user has gone on. */
function admitComposed(field: LimitedField, input: HTMLInputElement): void {
  const limit = input.getAttribute("maxlength");
  let isComposing = false;
  input.addEventListener("compositionstart", () => {
    isComposing = true;
    if (canRefuse(field)) input.removeAttribute("maxlength");
  });
  input.addEventListener("compositionend", () => {
    isComposing = false;
    // The next syllable may begin with the same key.
    setTimeout(() => {
      if (limit && !isComposing) input.setAttribute("maxlength", limit);
    });
  });
}

/** Few fields ever have one. */
const refusedTexts = new WeakMap<InputBase, RefusedText>();

function mark(field: LimitedField, text: string, message: string): void {
  const refused = refusedTexts.get(field) ?? new RefusedText(field);
  refusedTexts.set(field, refused);
  refused.mark(text, message);
}

/** @returns What the user is told, if the text has to stay out of the record. */
function faultOf(field: LimitedField, text: string): string | undefined {
  if (!ownRefusals.isHeard(field)) return undefined;
  if (text.length > (limitOf(field) || Infinity)) return explainLimit(field);
  return isOfCells(field, text, field.getBinding<PropertyBinding>("value")?.getValue()) ? explainCells() : undefined;
}

const explainLimit = (field: LimitedField): string => conversion.text("TYPE_TEXT_MAX_LENGTH", limitOf(field));

const explainCells = (): string => conversion.text("TYPE_TEXT_CELLS");

/** Nobody types a tab into a line. @param former It may have had one, which is no fault of the user's. */
function isOfCells(field: LimitedField, text: string, former: unknown): boolean {
  const input = field._getInput();
  const isLine = input instanceof HTMLInputElement && input.type !== "password";
  if (!isLine || !text.includes("\t") || String(former).includes("\t")) return false;
  // A type may mean something else by it, or refuse it by itself: a day and its time can stand in two cells.
  const binding = field.getBinding<PropertyBinding>("value");
  try {
    const value = binding?.getType() ? binding.getType()?.parseValue(text, "string") : text;
    return typeof value === "string" && value.includes("\t");
  } catch {
    return false;
  }
}

const limitOf = (field: LimitedField): number => Math.max(field.getMaxLength?.() ?? 0, 0);

/** A part of another field leaves it to that one to refuse its text. */
const canRefuse = (field: InputBase): boolean => ownRefusals.isHeard(field) || shownRecords.wholeOf(field) !== field;

export default textLimit;
