import mayBeThousands from "vek/ui/core/format/mayBeThousands";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import conversion from "vek/ui/model/type/conversion";
import type Input from "../Input";
import numberText from "./numberText";
import RefusedText from "./RefusedText";

/** How an input of type Number stands between plain numbers and what the user reads and types. */
export default class NumberEntry {
  readonly #field: Input;
  /** How many the number can have. */
  mostDecimals = (): number => Infinity;
  /** Whether the value becomes a number of the page, which has no room for more than 15 digits. */
  isForNumbers = false;
  /** A text that is no number. */
  readonly refused: RefusedText;

  constructor(field: Input) {
    this.#field = field;
    this.refused = new RefusedText(field);
  }

  /** A bound type writes and reads numbers by itself. */
  get isInCharge(): boolean {
    return this.#field.getType() === "Number" && !this.#field.getBinding<PropertyBinding>("value")?.getType();
  }

  /** Nothing for a text that is no number, or may be a thousand of it. */
  read(text: string): string | undefined {
    const number = numberText.read(text);
    const isWrong = number && (this.#isUnclear(text, number) || (this.isForNumbers && !isExact(number)));
    return isWrong ? undefined : number;
  }

  #isUnclear(text: string, number: string): boolean {
    return mayBeThousands(text, number) && this.mostDecimals() < 3;
  }

  /** Whether the text is the one that was refused, or else the same number as the value. */
  isUnchanged({ value }: HTMLInputElement, last: string): boolean {
    if (this.refused.text !== undefined) return value === this.refused.text;
    const [number, shown] = [this.read(value), numberText.show(last)];
    return value === shown || (number !== undefined && number === numberText.read(shown));
  }

  /** Brings a new number into its usual form. @returns False for what is none. */
  take(input: HTMLInputElement): boolean {
    const number = this.read(input.value);
    if (number === undefined) {
      this.refuse(input.value);
      return false;
    }
    this.refused.accept();
    input.value = numberText.show(number);
    return true;
  }

  refuse(text: string): void {
    this.refused.refuse(text, this.#explain(text));
  }

  #explain(text: string): string {
    const number = numberText.read(text);
    if (!number || !this.#isUnclear(text, number))
      return conversion.text("TYPE_NUMBER_INVALID", numberText.show("12.5"));
    return conversion.text(
      "TYPE_CHOICE_INVALID",
      ...[1, 1000].map((factor) => numberText.show(String(Number(number) * factor))),
    );
  }
}

function isExact(number: string): boolean {
  const digits = number.replace(/\D/g, "").replace(/^0+|0+$/g, "");
  return digits.length <= 15 || Number.isSafeInteger(Number(number));
}
