import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { MaybeContext } from "vek/ui/model/types";
import type Input from "../Input";
import numberText from "./numberText";

/** How an input of type Number stands between plain numbers and what the user reads and types. */
export default class NumberEntry {
  readonly #field: Input;
  /** While a text stands in the field that is no number. */
  #stateBefore?: { state: VekTypes["vek.ui.core.ValueState"]; text: string };
  #refusedFor?: MaybeContext;

  constructor(field: Input) {
    this.#field = field;
  }

  /** A bound type writes and reads numbers by itself. */
  get isInCharge(): boolean {
    return this.#field.getType() === "Number" && !this.#field.getBinding<PropertyBinding>("value")?.getType();
  }

  get isRefused(): boolean {
    return this.#stateBefore !== undefined;
  }

  /** Whether the text is the same number as the value. */
  isUnchanged({ value }: HTMLInputElement, last: string): boolean {
    const [number, shown] = [numberText.read(value), numberText.show(last)];
    return value === shown || (number !== undefined && number === numberText.read(shown));
  }

  /** Brings a new number into its usual form. What is none stays in the field until the user has mended it. */
  take(input: HTMLInputElement): void {
    const number = numberText.read(input.value);
    this.refuse(number === undefined);
    if (number !== undefined) input.value = numberText.show(number);
  }

  refuse(isRefused: boolean): void {
    if (isRefused === this.isRefused) return;
    const field = this.#field;
    const text = vek.ui.getCore().getLibraryResourceBundle("vek.ui.core").getText("TYPE_NUMBER_INVALID");
    const { state, text: message } = this.#stateBefore ?? { state: "Error", text };
    this.#stateBefore = isRefused ? { state: field.getValueState(), text: field.getValueStateText() } : undefined;
    this.#refusedFor = this.#context;
    field.setValueStateText(message).setValueState(state);
  }

  /** What was refused for one record must not stay for the next, even if that has the same value. */
  follow(): void {
    if (this.isRefused && this.#context !== this.#refusedFor) this.#field.setValue(this.#field.getProperty("value"));
  }

  get #context(): MaybeContext {
    return this.#field.getBinding("value")?.getContext();
  }
}
