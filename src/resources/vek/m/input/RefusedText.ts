import leftEntries from "vek/ui/base/leftEntries";
import showing from "vek/ui/base/showing";
import typedText from "vek/ui/base/typedText";
import ParseException from "vek/ui/model/ParseException";
import type InputBase from "../InputBase";
import type ItemInquiry from "../select/ItemInquiry";
import ownRefusals from "./ownRefusals";
import refusals, { type RefusingField } from "./refusals";

/** A text that a field refuses by itself. It stays there, marked, or comes back with its record, until it is mended. */
export default class RefusedText {
  readonly #field: InputBase;
  /** The text, and the field's state before it came. */
  #refused?: { text: string; state: VekTypes["vek.ui.core.ValueState"]; stateText: string };

  /** @param owner Whose value the text was to be: the field's own, or that of what the field is a part of. */
  constructor(
    field: InputBase,
    public owner: RefusingField = field,
  ) {
    this.#field = field;
  }

  get text(): string | undefined {
    return this.#refused?.text;
  }

  /** @param inquiry For a text that may be accepted yet. */
  refuse(text: string, message: string, inquiry?: ItemInquiry): void {
    const [field, { owner }] = [this.#field, this];
    typedText.takeBack(owner);
    field._setInputText(text);
    this.mark(text, message);
    ownRefusals.refuse(owner, text, owner.getProperty("value"), new ParseException(message));
    if (inquiry) leftEntries.refuse(owner, undefined, inquiry.check);
    refusals.note(owner, text, undefined, inquiry);
  }

  /** For a text that no binding would have brought into a model. */
  mark(text: string, message: string): void {
    const field = this.#field;
    const { state, stateText } = this.#refused ?? {
      state: field.getValueState(),
      stateText: field.getValueStateText(),
    };
    this.#refused = { text, state, stateText };
    field.setValueStateText(message).setValueState("Error");
  }

  /** Something else has taken the place of the text. */
  accept(): void {
    if (!this.#refused) return;
    const { text, state, stateText } = this.#refused;
    this.#refused = undefined;
    // An app, or a filter's own check, may have said something else since.
    if (this.#field.getValueState() === "Error") this.#field.setValueStateText(stateText).setValueState(state);
    // That may be another record's.
    if (showing.covers(this.#field)) return;
    ownRefusals.accept(this.owner, text);
    refusals.settle(this.owner);
  }
}
