import drafts from "vek/ui/base/drafts";
import showing from "vek/ui/base/showing";
import mayBeThousands from "vek/ui/core/format/mayBeThousands";
import ParseException from "vek/ui/model/ParseException";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import conversion from "vek/ui/model/type/conversion";
import type Input from "../Input";
import numberText from "./numberText";
import ownRefusals from "./ownRefusals";
import refusals, { type RefusingField } from "./refusals";

/** How an input of type Number stands between plain numbers and what the user reads and types. */
export default class NumberEntry {
  readonly #field: Input;
  /** How many the number can have. */
  mostDecimals = (): number => Infinity;
  /** A text that is no number, and the field's state before it came. */
  #refused?: { text: string; state: VekTypes["vek.ui.core.ValueState"]; stateText: string };

  /** @param owner Whose value the number is: the field's own, or that of what the field is a part of. */
  constructor(
    field: Input,
    public owner: RefusingField = field,
  ) {
    this.#field = field;
  }

  /** A bound type writes and reads numbers by itself. */
  get isInCharge(): boolean {
    return this.#field.getType() === "Number" && !this.#field.getBinding<PropertyBinding>("value")?.getType();
  }

  get refusedText(): string | undefined {
    return this.#refused?.text;
  }

  /** Nothing for a text that is no number, or may be a thousand of it. */
  read(text: string): string | undefined {
    const number = numberText.read(text);
    return number && this.#isUnclear(text, number) ? undefined : number;
  }

  #isUnclear(text: string, number: string): boolean {
    return mayBeThousands(text, number) && this.mostDecimals() < 3;
  }

  /** Whether the text is the one that was refused, or else the same number as the value. */
  isUnchanged({ value }: HTMLInputElement, last: string): boolean {
    if (this.#refused) return value === this.#refused.text;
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
    this.accept();
    input.value = numberText.show(number);
    return true;
  }

  /** The text stays in the field, or comes back with its record, until the user has mended it. */
  refuse(text: string): void {
    const field = this.#field;
    drafts.giveUp(this.owner);
    field._setInputText(text);
    const message = this.#explain(text);
    const { state, stateText } = this.#refused ?? {
      state: field.getValueState(),
      stateText: field.getValueStateText(),
    };
    this.#refused = { text, state, stateText };
    field.setValueStateText(message).setValueState("Error");
    ownRefusals.refuse(this.owner, text, this.owner.getProperty("value"), new ParseException(message));
    refusals.note(this.owner, text);
  }

  #explain(text: string): string {
    const number = numberText.read(text);
    if (!number) return conversion.text("TYPE_NUMBER_INVALID");
    return conversion.text(
      "TYPE_CHOICE_INVALID",
      ...[1, 1000].map((factor) => numberText.show(String(Number(number) * factor))),
    );
  }

  /** A number has taken the place of what was refused. */
  accept(): void {
    if (!this.#refused) return;
    const { text, state, stateText } = this.#refused;
    this.#refused = undefined;
    this.#field.setValueStateText(stateText).setValueState(state);
    // The number may be another record's.
    if (showing.covers(this.#field)) return;
    ownRefusals.accept(this.owner, text);
    refusals.settle(this.owner);
  }
}
