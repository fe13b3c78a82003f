import type InputBase from "vek/m/InputBase";
import leftEntries from "vek/ui/base/leftEntries";
import type DataState from "vek/ui/model/DataState";
import type EntryCheck from "./EntryCheck";
import type SmartField from "./SmartField";

type ValueState = VekTypes["vek.ui.core.ValueState"];

/** What is wrong with a field's value, and shows at its control: the field's own refusal, or a message of the service. */
export default class FieldState {
  /** Why what the user has entered is no value. */
  refusal?: string;
  private message?: { type?: string; message?: string };

  constructor(
    private readonly field: SmartField,
    private readonly check: EntryCheck,
  ) {}

  get type(): ValueState {
    const type = this.refusal ? "Error" : this.message?.type;
    return type === "Error" || type === "Warning" || type === "Success" ? type : "None";
  }

  takeMessages(dataState: DataState): void {
    this.message = dataState.getMessages().find((message) => !message.validation);
    this.show();
  }

  /** Without a reason, the field is at peace with what it shows. */
  refuse(message?: string): void {
    const { field } = this;
    const isNews = message !== this.refusal;
    this.refusal = message;
    this.check.follow(message);
    if (message) leftEntries.refuse(field, field.getBinding("value"), this.check.answer);
    else leftEntries.drop(field);
    this.show();
    if (isNews)
      field[message ? "fireValidationError" : "fireValidationSuccess"]({ element: field, property: "value", message });
  }

  /** @param waiting While an entry is being checked. */
  show(waiting: ValueState = "None"): void {
    const control = this.field._getTextField() as Partial<InputBase> | undefined;
    control?.setValueState?.(this.check.isUnderWay ? waiting : this.type);
    control?.setValueStateText?.(this.refusal ?? this.message?.message);
  }
}
