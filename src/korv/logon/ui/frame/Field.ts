import Input from "vek/m/Input";
import type InputBase from "vek/m/InputBase";
import Text from "vek/m/Text";
import type Control from "vek/ui/core/Control";
import laterModules from "../laterModules";
import keepInputPlain from "./keepInputPlain";

/** An input with the line beneath it that says what is wrong. A bubble would hide the next control. */
export default class Field<Kind extends InputBase = InputBase> {
  readonly message: Text;

  /** @param member Of the screen's record, to which the value is bound. */
  static of(id: string, type: VekTypes["vek.m.InputType"], placeholder: string, member?: string): Field<Input> {
    return new Field(new Input(id, { type, valueLiveUpdate: true }), placeholder, member);
  }

  constructor(
    readonly input: Kind,
    placeholder: string,
    member?: string,
  ) {
    this.message = new Text(`${input.getId()}-error`).addStyleClass("korvLogonError");
    input.setPlaceholder(placeholder).setShowValueStateMessage(false).addAriaDescribedBy(this.message);
    if (member) input.bindValue({ path: `/${member}` });
    keepInputPlain(input);
    input.addEventDelegate({ onAfterRendering: () => input.getFocusDomRef()?.setAttribute("aria-label", placeholder) });
    this.onEdit(() => laterModules.use(() => this.clearError()));
  }

  get controls(): Control[] {
    return [this.input, this.message];
  }

  /** What the field shows, whether or not it has been committed. */
  get value(): string {
    return this.input._getInputValue();
  }

  get hasError(): boolean {
    return this.input.getValueState() === "Error";
  }

  /** Without a complaint nothing happens; an empty one marks the field alone. */
  showError(complaint: string | null | undefined): this {
    if (complaint == null) return this;
    this.input.setValueStateText(complaint).setValueState("Error");
    this.message.setText(complaint);
    return this;
  }

  clearError(): void {
    this.input.setValueState("None");
    this.message.setText("");
  }

  onEdit(listener: () => void): this {
    if (this.input instanceof Input) this.input.attachLiveChange(listener);
    else this.input.addEventDelegate({ oninput: listener });
    return this;
  }

  setVisible(isVisible: boolean): this {
    for (const control of this.controls) control.setVisible(isVisible);
    return this;
  }
}
